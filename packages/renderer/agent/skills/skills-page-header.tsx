import { InterfaceIconPencil, InterfaceIconPlus } from '#renderer/icons/interface-icons'
import { ToolKindIconSkill } from '#renderer/icons/tool-kind-icons'
import { composerSearchSkills } from '#renderer/messages/chat-composer'
import * as m from '#renderer/messages/skills'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { CatalogueSearchField } from '../catalogue/search-field'

interface SkillsPageHeaderProps {
  readonly isSearching: boolean
  onKeywordChange(keyword: string): void
  onCreate(): void
  onCreateAI(): void
}

export function SkillsPageHeader({ isSearching, onKeywordChange, onCreate, onCreateAI }: SkillsPageHeaderProps) {
  return (
    <div className="mb-4 flex items-center gap-2">
      <CatalogueSearchField
        label={composerSearchSkills()}
        isSearching={isSearching}
        className="flex-1"
        onSearch={onKeywordChange}
      />
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={m.skillsCreate()}
          data-tip={m.skillsCreate()}
          render={<Button size="icon" className="rounded-full" />}
        >
          <InterfaceIconPlus className="size-4" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" sideOffset={8}>
          <DropdownMenuItem onClick={onCreateAI}>
            <ToolKindIconSkill />
            {m.skillsCreateWithAi()}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={onCreate}>
            <InterfaceIconPencil />
            {m.skillsCreateByHand()}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}

import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconBulletList } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/library'
import { sidebarPreference, updateSidebarPreference } from '#renderer/shell/columns/column-preferences'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'

export function RecentGroupingMenu() {
  const { recentGrouping } = useStore(sidebarPreference)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label={m.libraryGrouping()} render={<Button variant="ghost" size="icon-sm" />}>
        <InterfaceIconBulletList className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="right" align="start" sideOffset={6} className="w-max min-w-40">
        <DropdownMenuRadioGroup
          value={recentGrouping}
          onValueChange={(choice: typeof recentGrouping) => updateSidebarPreference({ recentGrouping: choice })}
        >
          <DropdownMenuLabel>{m.libraryGrouping()}</DropdownMenuLabel>
          <DropdownMenuRadioItem value="none">{m.libraryGroupingNone()}</DropdownMenuRadioItem>
          <DropdownMenuRadioItem value="byDate">{m.libraryGroupingByDate()}</DropdownMenuRadioItem>
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

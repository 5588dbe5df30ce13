/*
 * Loads one skill and shows it in a side panel, with its description, buttons and instruction
 * text. Until the data is there the panel shows a skeleton, and a failure without data shows a
 * message in the same frame, so the panel can be closed in each state. The instruction is rendered
 * as Markdown, whose links use a component of their own and find their notes through a map
 * provided around the text. Editing and deleting are handed to the parent.
 */
import { type ReactNode, useMemo } from 'react'
import { describeAgentError } from '#renderer/data/agent/agent-client-error'
import { useSkillDetailQuery } from '#renderer/data/agent/skill-queries'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import { useAccessToken } from '#renderer/foundation/session/session'
import {
  InterfaceIconMore,
  InterfaceIconOffline,
  InterfaceIconPencil,
  InterfaceIconTrash,
} from '#renderer/icons/interface-icons'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import * as m from '#renderer/messages/skills'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { Skeleton } from '#renderer/ui/skeleton'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderCloseButton,
  SurfaceHeaderIconButton,
} from '#renderer/ui/surface-header'
import type { AgentSkillDetail } from '#shared/backend-api/agent-skills'
import { API_CODE } from '#shared/backend-api/codes'
import { DetailPanelBody, DetailPanelFrame } from '../catalogue/detail-panel'
import { SkillButtons } from './skill-card'
import { SkillReferences, SkillTextLink } from './skill-reference'
import type { SkillActions } from './use-skill-actions'

/**
 * Kept outside the component so that the Markdown renderer gets the same object on each render.
 */
const COMPONENTS = { a: SkillTextLink }

interface SkillDetailProps {
  readonly skillId: string
  readonly actions: SkillActions
  /**
   * Receives the loaded detail, including the instruction, so an editor can start from it without
   * another request.
   */
  onEdit(skill: AgentSkillDetail): void
  onDelete(skill: AgentSkillDetail): void
  onClose(): void
}

export function SkillDetail({ skillId, actions, onEdit, onDelete, onClose }: SkillDetailProps) {
  const { data: skill, error, isFetching, refetch } = useSkillDetailQuery({ token: useAccessToken(), skillId })
  // Maps the id of a reference to its note id; if an id occurs twice, the later entry wins. The
  // map is memoized because it is handed down as a provided value, and a new one on each render
  // would look like a change. A skill without references, or one not loaded yet, gives an empty
  // map.
  const references = useMemo(
    () => new Map((skill?.references ?? []).map(({ id, noteId }) => [id, noteId])),
    [skill?.references],
  )

  // Both checks ask for missing data first. If a refresh fails while an earlier result is present,
  // the skill stays on screen and the error is not shown.
  if (skill === undefined && error === null) return <SkillDetailSkeleton onClose={onClose} />
  if (skill === undefined) {
    // A skill that no longer exists gets a warning and no retry button, since asking again would
    // not bring it back. Other failures show their description and can be retried, except while a
    // request is running.
    const isGone = getBusinessCode(error) === API_CODE.notFound
    return (
      <DetailPanelFrame label={m.skillLoadFailed()} onClose={onClose}>
        <SkillDetailHeader onClose={onClose} />
        <PageEmptyState
          icon={isGone ? <StatusIconWarning /> : <InterfaceIconOffline />}
          title={isGone ? m.skillGone() : m.skillLoadFailed()}
          message={isGone ? undefined : describeAgentError(error)}
          action={!isGone && <RetryButton disabled={isFetching} onClick={() => void refetch()} />}
        />
      </DetailPanelFrame>
    )
  }

  // The menu for editing and deleting appears only when the role is 'user'; for other roles the
  // header gets false, which React renders as nothing. The buttons want a plain boolean, so
  // isEnablePending is asked here for this one skill, and the handlers come from spreading the
  // actions.
  return (
    <DetailPanelFrame label={skill.name} onClose={onClose}>
      <SkillDetailHeader
        author={skill.authorName}
        actions={skill.role === 'user' && <SkillMenu skill={skill} onEdit={onEdit} onDelete={onDelete} />}
        onClose={onClose}
      >
        {skill.name}
      </SkillDetailHeader>
      <DetailPanelBody>
        <div className="flex flex-col items-start gap-3">
          <p className="text-row wrap-anywhere text-muted-foreground">{skill.description}</p>
          <div className="-ms-1.5 flex gap-1">
            <SkillButtons skill={skill} enablePending={actions.isEnablePending(skill.id)} {...actions} />
          </div>
        </div>
        <section>
          <h3 className="mb-2 text-xs font-medium text-muted-foreground">{m.skillInstruction()}</h3>
          <SkillReferences value={references}>
            <MarkdownTypeset components={COMPONENTS}>{skill.instruction}</MarkdownTypeset>
          </SkillReferences>
        </section>
      </DetailPanelBody>
    </DetailPanelFrame>
  )
}

interface SkillDetailHeaderProps {
  readonly author?: string
  readonly actions?: ReactNode
  readonly disabled?: boolean
  readonly children?: ReactNode
  /**
   * Without it the header has no close button.
   */
  readonly onClose?: () => void
}

/**
 * Shared by the loaded, failed and loading panels. The tooltip is set only when the heading is
 * plain text, because the skeleton passes an element. A tabIndex of -1 lets code move the focus to
 * the heading, which the data attribute makes easy to find, without adding a stop for the Tab key.
 * The author is left out when undefined or empty.
 */
function SkillDetailHeader({ author, actions, disabled, children, onClose }: SkillDetailHeaderProps) {
  return (
    <SurfaceHeader className="ps-3">
      <WorkspaceHeaderSpace />
      {onClose && <SurfaceHeaderCloseButton disabled={disabled} onClick={onClose} />}
      <h2
        data-skill-heading=""
        tabIndex={-1}
        title={typeof children === 'string' ? children : undefined}
        className="min-w-0 truncate text-row font-semibold outline-none"
      >
        {children}
      </h2>
      {author && (
        <span title={`@${author}`} className="max-w-2/5 shrink truncate text-xs text-subtle-foreground">
          @{author}
        </span>
      )}
      <SurfaceHeaderActions>{actions}</SurfaceHeaderActions>
    </SurfaceHeader>
  )
}

/**
 * Passes the skill on and does nothing else itself, so any question before a deletion is up to the
 * parent.
 */
function SkillMenu({
  skill,
  onEdit,
  onDelete,
}: Pick<SkillDetailProps, 'onEdit' | 'onDelete'> & { skill: AgentSkillDetail }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label={m.skillActions({ name: skill.name })} render={<SurfaceHeaderIconButton />}>
        <InterfaceIconMore />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => onEdit(skill)}>
          <InterfaceIconPencil />
          {m.skillEdit()}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => onDelete(skill)}>
          <InterfaceIconTrash />
          {m.skillDelete()}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * The heading holds a grey bar here, so the frame takes its label from a fixed text instead of the
 * skill's name.
 */
function SkillDetailSkeleton({ onClose }: { onClose(): void }) {
  return (
    <DetailPanelFrame label={m.skillInstruction()} onClose={onClose}>
      <SkillDetailHeader onClose={onClose}>
        <Skeleton className="h-3.5 w-32" />
      </SkillDetailHeader>
      <DetailPanelBody>
        <Skeleton className="h-9 w-full" />
        <Skeleton className="h-6 w-2/5" />
        <Skeleton className="h-40 w-full" />
      </DetailPanelBody>
    </DetailPanelFrame>
  )
}

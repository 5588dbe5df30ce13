import { Link, useNavigate } from '@tanstack/react-router'
import { type ReactNode, useEffect } from 'react'
import { newDraftNoteTarget } from '#renderer/data/drafts/new-draft-note-target'
import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import {
  InterfaceIconArchive,
  InterfaceIconFolderOutline,
  InterfaceIconHash,
  InterfaceIconInbox,
  InterfaceIconNote,
  InterfaceIconOffline,
  InterfaceIconTag,
  InterfaceIconTrash,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/boards'
import { sidebarNewNote, sidebarStartRecording } from '#renderer/messages/sidebar'
import { uiLoading } from '#renderer/messages/ui'
import { useStartRecordingCommand } from '#renderer/recording/use-start-recording-command'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { Skeleton } from '#renderer/ui/skeleton'
import type { TopicType } from '#shared/backend-api/topics'
import type { NoteListSearch } from './boards-search'

const EMPTY_SCENES = {
  trash: [InterfaceIconTrash, m.boardsEmptyTrashTitle, m.boardsEmptyTrashMessage],
  hidden: [InterfaceIconArchive, m.boardsEmptyArchiveTitle, m.boardsEmptyArchiveMessage],
  unfiled: [InterfaceIconInbox, m.boardsEmptyUnfiledTitle, m.boardsEmptyUnfiledMessage],
  folder: [InterfaceIconFolderOutline, m.boardsEmptyFolderTitle, m.boardsEmptyFolderMessage],
  topic: [InterfaceIconHash, m.boardsEmptyTopicTitle, m.boardsEmptyTopicMessage],
  tag: [InterfaceIconTag, m.boardsEmptyTagTitle, m.boardsEmptyTagMessage],
  all: [InterfaceIconNote, m.boardsEmptyTitle, m.boardsEmptyMessage],
} as const

type EmptyScene = keyof typeof EMPTY_SCENES

const FILLS_PANE = 'min-h-80 flex-1 pb-18'
const PLACEHOLDERS = [0, 1, 2, 3, 4, 5, 6, 7]

/** With several filters set, the same one counts as in the list's title. */
export function emptySceneOf(search: NoteListSearch, topicType: TopicType | undefined): EmptyScene {
  if (search.deleted) return 'trash'
  if (search.unfiled) return 'unfiled'
  if (search.archived) return 'hidden'
  if (search.tag) return 'tag'
  if (!search.topicId) return 'all'
  return topicType === 'smart' ? 'topic' : 'folder'
}

export function BoardEmptyState({ scene }: { scene: EmptyScene }) {
  const [Icon, title, message] = EMPTY_SCENES[scene]
  return (
    <PageEmptyState
      className={FILLS_PANE}
      icon={<Icon />}
      title={title()}
      message={message()}
      action={scene === 'all' && <FirstNoteButtons />}
    />
  )
}

function FirstNoteButtons() {
  const navigate = useNavigate()
  const startRecording = useStartRecordingCommand()
  return (
    <>
      <Button onClick={() => void navigate(newDraftNoteTarget())}>{sidebarNewNote()}</Button>
      <Button variant="outline" onClick={startRecording}>
        {sidebarStartRecording()}
      </Button>
    </>
  )
}

interface ListErrorProps {
  error: unknown
  title: string
  message: string
  onRetry: () => void
  children?: ReactNode
}

/** Shown when not even the first page of a list has loaded. */
export function ListError({ error, title, message, onRetry, children }: ListErrorProps) {
  useEffect(() => reportActionFailure(error, 'list'), [error])
  const action = (
    <>
      <RetryButton onClick={onRetry} />
      {children}
      <ErrorSurfaceFeedbackButton variant="inline-compact" />
    </>
  )
  return <PageEmptyState className={FILLS_PANE} icon={<InterfaceIconOffline />} {...{ title, message, action }} />
}

export function BoardListError({ isFiltered, ...props }: { isFiltered: boolean; error: unknown; onRetry: () => void }) {
  return (
    <ListError title={m.boardsLoadFailedTitle()} message={m.boardsLoadFailedMessage()} {...props}>
      {isFiltered && (
        <Link to="/boards" className={buttonClassNames({ variant: 'outline' })}>
          {m.boardsAllNotes()}
        </Link>
      )}
    </ListError>
  )
}

/** Fades in late, so that a list that loads quickly does not flash. */
export function BoardSkeleton({ shape }: { shape: 'cards' | 'rows' }) {
  const layout =
    shape === 'cards'
      ? 'grid grid-cols-[repeat(auto-fill,minmax(230px,1fr))] content-start gap-4 px-3 pt-1'
      : 'mx-auto flex w-full max-w-188 flex-col gap-7 px-6 pt-10'
  return (
    <div
      role="status"
      aria-label={uiLoading()}
      className={`min-h-0 flex-1 overflow-hidden transition-opacity delay-200 starting:opacity-0 ${layout}`}
    >
      {PLACEHOLDERS.map((key) => (shape === 'cards' ? <CardSkeleton key={key} /> : <RowSkeleton key={key} />))}
    </div>
  )
}

function CardSkeleton() {
  return (
    <div className="flex flex-col gap-2.5 rounded-lg bg-card p-3 shadow-card">
      <Skeleton className="h-3 w-1/3" />
      <Skeleton className="h-4 w-4/5" />
      <div className="h-px bg-border" />
      <Skeleton className="h-3" />
      <Skeleton className="h-3 w-2/3" />
    </div>
  )
}

function RowSkeleton() {
  return (
    <div className="flex gap-3">
      <Skeleton className="size-10 rounded-md" />
      <div className="flex flex-1 flex-col gap-2.5 pt-1">
        <Skeleton className="h-3.5 w-1/2" />
        <Skeleton className="h-3 w-5/6" />
      </div>
    </div>
  )
}

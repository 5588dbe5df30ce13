import { type ReactNode, useState } from 'react'
import { ActionCardIconClock } from '#renderer/icons/action-card-icons'
import { InterfaceIconChatBubble, InterfaceIconGlobe, InterfaceIconNote } from '#renderer/icons/interface-icons'
import { useMayLoadPicture } from '#renderer/markdown/pictures/text-picture'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { CardPart } from '../engine/reply-cards'
import { useChatActions } from '../messages/chat-actions'
import { formatChatTime } from '../messages/format-chat-time'
import { Opener, SourceIcon, TagRow } from '../sources/source-parts'
import { hostOf, safeLink } from '../sources/source-view'
import { NoteCreatedCard } from './file-cards'
import webCover from './web-cover.svg?url'

export function ActionCard({ part }: { part: Exclude<CardPart, { kind: 'action.file' | 'action.image' }> }) {
  const { openNote, openChat, openSchedule } = useChatActions()
  const givenCover = 'cover' in part ? safeLink(part.cover) : undefined
  const cover = useMayLoadPicture(givenCover) ? givenCover : undefined
  if (part.kind === 'action.schedule') {
    return (
      <ActionCardView
        title={part.title}
        summary={part.scheduleSummary}
        fallback={<ActionCardIconClock />}
        meta={<TagRow time={part.nextRunSummary} />}
        onOpen={() => openSchedule(part.scheduleId)}
      />
    )
  }

  const shared = { title: part.title, summary: part.body, cover }
  if (part.kind === 'action.chat') {
    return (
      <ActionCardView
        {...shared}
        fallback={<InterfaceIconChatBubble />}
        meta={<TagRow time={formatChatTime(part.date)} />}
        onOpen={() => openChat(part.sessionId)}
      />
    )
  }
  if (part.kind === 'action.web') {
    const host = hostOf(part.url)
    const meta = host && (
      <span className="flex items-center gap-1.5 text-sm font-medium">
        <SourceIcon source={{ sourceType: 'web', favicon: part.favicon }} size={16} />
        <span className="truncate">{host}</span>
      </span>
    )
    return (
      <ActionCardView
        {...shared}
        cover={cover ?? webCover}
        size="lg"
        fallback={<InterfaceIconGlobe />}
        meta={meta}
        href={safeLink(part.url)}
      />
    )
  }
  if (part.source === 'create') return <NoteCreatedCard part={part} />
  const meta = <TagRow time={formatChatTime(part.editTime || part.createTime)} tags={part.tags} />
  return (
    <ActionCardView {...shared} fallback={<InterfaceIconNote />} meta={meta} onOpen={() => openNote(part.noteId)} />
  )
}

const COVER_SIZES = { sm: 'size-10 rounded-lg [&_svg]:size-5', lg: 'size-18 rounded-xl [&_svg]:size-8' }

interface ActionCardViewProps {
  readonly size?: keyof typeof COVER_SIZES
  readonly cover?: string
  readonly fallback: ReactNode
  readonly title: string
  readonly summary?: string
  readonly meta: ReactNode
  readonly href?: string
  readonly onOpen?: () => void
}

function ActionCardView({ size = 'sm', cover, fallback, title, summary, meta, href, onOpen }: ActionCardViewProps) {
  const [failedCover, setFailedCover] = useState<string>()
  return (
    <Opener
      href={href}
      onOpen={onOpen}
      className={joinClassNames(
        'flex w-full items-start gap-3 rounded-2xl bg-black/3 p-4 dark:bg-white/6',
        (href || onOpen) && 'transition-colors hover:bg-black/6 dark:hover:bg-white/10',
      )}
    >
      <span
        aria-hidden="true"
        className={joinClassNames(
          'grid shrink-0 place-items-center overflow-hidden bg-card text-muted-foreground shadow-card',
          COVER_SIZES[size],
        )}
      >
        {cover === undefined || cover === failedCover ? (
          fallback
        ) : (
          <img
            src={cover}
            alt=""
            loading="lazy"
            decoding="async"
            referrerPolicy="no-referrer"
            className="size-full object-cover"
            onError={() => setFailedCover(cover)}
          />
        )}
      </span>
      <span className="flex min-w-0 flex-1 flex-col gap-1.5 self-center">
        <span className="truncate text-read/4.5 font-medium">{title}</span>
        {summary && <span className="line-clamp-2 text-xs wrap-anywhere text-muted-foreground">{summary}</span>}
        {meta}
      </span>
    </Opener>
  )
}

import type { Source } from '#renderer/data/agent/agent-stream-events'
import { ControlIconArrowUpRight } from '#renderer/icons/control-icons'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { formatChatTime } from '../messages/format-chat-time'
import { SourceIcon, SourceOpener } from './source-parts'
import { hostOf } from './source-view'

const MAX_PLAIN_ROWS = 4

export function SourceList({ sources }: { sources: readonly Source[] }) {
  const isLong = sources.length > MAX_PLAIN_ROWS
  return (
    <div
      data-role={isLong ? 'sources-scroll-window' : undefined}
      className={joinClassNames(
        'flex flex-col gap-3',
        isLong && 'max-h-70 overflow-y-auto rounded-lg border border-border bg-card p-3',
      )}
    >
      {sources.map((source) => (
        <SourceOpener
          key={`${source.uuid}:${source.index}`}
          source={source}
          className="group/source flex items-center gap-2 rounded-xs -outline-offset-2"
        >
          <SourceIcon source={source} size={18} />
          <span className="truncate text-sm font-medium">{source.title}</span>
          <ControlIconArrowUpRight className="size-4.5 shrink-0 -translate-x-0.5 translate-y-0.5 opacity-0 transition duration-200 group-hover/source:translate-0 group-hover/source:opacity-100" />
          <span className="ms-auto max-w-2/5 shrink-0 truncate text-xs text-subtle-foreground">
            {source.sourceType === 'web' ? hostOf(source.url) : formatChatTime(source.time)}
          </span>
        </SourceOpener>
      ))}
    </div>
  )
}

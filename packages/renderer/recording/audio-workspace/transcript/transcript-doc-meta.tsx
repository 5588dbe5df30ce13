import { formatDurationLabel, formatNoteDate } from '#renderer/data/notes/formats'
import { MaterialSymbolIconClock } from '#renderer/icons/audio-icons'
import { InterfaceIconCalendar, InterfaceIconTextLines } from '#renderer/icons/interface-icons'
import { audioWordCount } from '#renderer/messages/audio-workspace'
import { getCurrentLocale } from '#renderer/messages/current-locale'

export interface TranscriptMetadata {
  readonly createdAt: string
  readonly durationSeconds: number
}

export function TranscriptDocMeta({ metadata, wordCount }: { metadata: TranscriptMetadata; wordCount?: number }) {
  return (
    <div className="doc-meta flex min-h-7 flex-wrap items-center gap-x-4 text-xs text-muted-foreground tabular-nums *:flex *:items-center *:gap-1.5 [&_svg]:size-3.5">
      {metadata.createdAt !== '' && (
        <span title={metadata.createdAt}>
          <InterfaceIconCalendar />
          {formatNoteDate(metadata.createdAt)}
        </span>
      )}
      <span>
        <MaterialSymbolIconClock />
        {formatDurationLabel(metadata.durationSeconds)}
      </span>
      {wordCount !== undefined && (
        <span data-tip={audioWordCount()}>
          <InterfaceIconTextLines />
          <span className="sr-only">{audioWordCount()}</span>
          {wordCount.toLocaleString(getCurrentLocale())}
        </span>
      )}
    </div>
  )
}

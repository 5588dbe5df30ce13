import { memo } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { shortenText } from '#shared/text/cut-text'
import { CopyEntryButton, DeleteEntryButton, RetryEntryButton } from './entry-actions'
import { AskAiBody, DictationBody } from './entry-body'
import { EntryChips } from './entry-chips'
import { FailedTakeBody } from './failed-take-body'
import type { EntryRetry } from './history-retries'
import type { HistoryEntry } from './history-rows'

const DESCRIPTION_LENGTH = 80

export interface HistoryEntryCallbacks {
  /** Returns whether the text is in the clipboard. */
  onCopy(entry: HistoryEntry): Promise<boolean>
  onRetry(entry: HistoryEntry): void
  onDelete(entry: HistoryEntry): void
}

interface VoiceHistoryEntryCardProps {
  readonly entry: HistoryEntry
  readonly time: string
  readonly retry: EntryRetry
  readonly callbacks: HistoryEntryCallbacks
}

/** One take: what was said, what became of it, and what can be done with it. */
export const VoiceHistoryEntryCard = memo(function VoiceHistoryEntryCard(props: VoiceHistoryEntryCardProps) {
  const { entry, time, retry, callbacks } = props
  useLocale()
  const isFailedTake = entry.outcome === 'transcription_failed'
  const description = shortenText(entry.finalText || entry.transcribedText, DESCRIPTION_LENGTH) || time
  const Body = entry.type === 'askAi' ? AskAiBody : DictationBody
  return (
    <article className="group/entry grid grid-cols-[72px_minmax(0,1fr)_52px] items-baseline gap-x-3 gap-y-1.5 pt-2.5 pb-3.5">
      <time className="text-xs text-subtle-foreground tabular-nums">{time}</time>
      <EntryChips entry={entry} isRetrying={retry.isRetrying} />
      <div className="-me-1.5 flex gap-0.5 self-start justify-self-end">
        <span className="flex opacity-0 group-focus-within/entry:opacity-100 group-hover/entry:opacity-100">
          <DeleteEntryButton
            description={description}
            hasAudio={entry.audioAsset !== undefined}
            disabled={retry.isRetrying}
            onDelete={() => callbacks.onDelete(entry)}
          />
        </span>
        {isFailedTake ? (
          <RetryEntryButton
            description={description}
            isRetrying={retry.isRetrying}
            onRetry={() => callbacks.onRetry(entry)}
          />
        ) : (
          <CopyEntryButton
            description={description}
            isRecovered={retry.isRecovered}
            onCopy={() => callbacks.onCopy(entry)}
          />
        )}
      </div>
      {isFailedTake ? <FailedTakeBody entry={entry} retry={retry} /> : <Body entry={entry} />}
    </article>
  )
})

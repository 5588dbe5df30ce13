import { memo } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { CopyEntryButton, DeleteEntryButton, RetryEntryButton } from './entry-actions'
import { AskAiBody, DictationBody } from './entry-body'
import { EntryChips } from './entry-chips'
import { FailedTakeBody } from './failed-take-body'
import type { HistoryPlayer } from './history-player'
import type { EntryRetry } from './history-retries'
import type { HistoryEntry } from './history-rows'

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
  readonly player: HistoryPlayer
  readonly callbacks: HistoryEntryCallbacks
}

/** One take: what was said, what became of it, and what can be done with it. */
export const VoiceHistoryEntryCard = memo(function VoiceHistoryEntryCard(props: VoiceHistoryEntryCardProps) {
  const { entry, time, retry, player, callbacks } = props
  useLocale()
  const isFailedTake = entry.outcome === 'transcription_failed'
  const Body = entry.type === 'askAi' ? AskAiBody : DictationBody
  return (
    <article className="group/entry rounded-lg bg-card px-4 pt-2.5 pb-3 text-card-foreground shadow-card">
      <header className="mb-1.5 flex items-start gap-2">
        <EntryChips entry={entry} isRetrying={retry.isRetrying} />
        <div
          className={`ms-auto flex shrink-0 gap-0.5 ${isFailedTake || retry.isRecovered ? '' : 'opacity-0 group-focus-within/entry:opacity-100 group-hover/entry:opacity-100'}`}
        >
          {isFailedTake ? (
            <RetryEntryButton isRetrying={retry.isRetrying} onRetry={() => callbacks.onRetry(entry)} />
          ) : (
            <CopyEntryButton isRecovered={retry.isRecovered} onCopy={() => callbacks.onCopy(entry)} />
          )}
          <DeleteEntryButton
            hasAudio={entry.audioAsset !== undefined}
            disabled={retry.isRetrying}
            onDelete={() => callbacks.onDelete(entry)}
          />
        </div>
        <time className="shrink-0 text-xs leading-6 text-subtle-foreground tabular-nums">{time}</time>
      </header>
      {isFailedTake ? <FailedTakeBody entry={entry} retry={retry} player={player} /> : <Body entry={entry} />}
    </article>
  )
})

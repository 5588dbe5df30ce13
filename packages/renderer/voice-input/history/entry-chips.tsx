import type { ReactNode } from 'react'
import { InterfaceIconMicrophone, InterfaceIconSparkle } from '#renderer/icons/interface-icons'
import {
  voiceHistoryAskAi,
  voiceHistoryByRing,
  voiceHistoryDictation,
  voiceHistoryNotTranscribed,
} from '#renderer/messages/voice-input-history'
import { voiceHudTranscribing } from '#renderer/messages/voice-input-hud'
import { entryDetailLabel, entryStatusLabel } from './entry-labels'
import type { HistoryEntry } from './history-rows'

function Chip({ children }: { children: ReactNode }) {
  return (
    <span className="inline-flex h-5 shrink-0 items-center gap-1 rounded-full bg-foreground/5 px-2 text-xs text-muted-foreground">
      {children}
    </span>
  )
}

function StatusChip({ tone, children }: { tone: 'waiting' | 'working'; children: ReactNode }) {
  return (
    <Chip>
      <span className={`size-1.5 rounded-full ${tone === 'working' ? 'bg-switch' : 'bg-warning-mark'}`} />
      {children}
    </Chip>
  )
}

interface EntryChipsProps {
  readonly entry: HistoryEntry
  readonly isRetrying: boolean
}

/** What the entry is, in a few words. */
export function EntryChips({ entry, isRetrying }: EntryChipsProps) {
  const isAskAi = entry.type === 'askAi'
  const isFailedTake = entry.outcome === 'transcription_failed'
  const detail = isFailedTake && !isAskAi ? null : entryDetailLabel(entry)
  const status = entryStatusLabel(entry)
  return (
    <div className="flex min-w-0 flex-wrap gap-1.5 py-0.5">
      <Chip>
        {isAskAi ? <InterfaceIconSparkle className="size-3.5" /> : <InterfaceIconMicrophone className="size-3.5" />}
        {isAskAi ? voiceHistoryAskAi() : voiceHistoryDictation()}
      </Chip>
      {detail !== null && <Chip>{detail}</Chip>}
      {isFailedTake && entry.audioAsset?.source === 'ring' && entry.entryKind !== 'ring_ask' && (
        <Chip>{voiceHistoryByRing()}</Chip>
      )}
      {isFailedTake && (
        <StatusChip tone={isRetrying ? 'working' : 'waiting'}>
          {isRetrying ? voiceHudTranscribing() : voiceHistoryNotTranscribed()}
        </StatusChip>
      )}
      {status !== null && <StatusChip tone="waiting">{status}</StatusChip>}
    </div>
  )
}

import type { Off } from '#shared/state/disposables'
import type {
  HistoryAudioAsset,
  NewVoiceInputHistoryEntry,
  VoiceInputHistoryEntry,
  VoiceInputHistoryOutcome,
} from '#shared/voice-input-domain/history-entry'
import type { CapturedTakeAudio } from './recording-services'

export interface VoiceHistoryStore {
  historyAdd(entry: NewVoiceInputHistoryEntry): VoiceInputHistoryEntry
  historyGetEntry(id: string): Promise<VoiceInputHistoryEntry | null>
  historyUpdateEntry(
    id: string,
    update: (entry: VoiceInputHistoryEntry) => VoiceInputHistoryEntry | undefined,
  ): VoiceInputHistoryEntry | null
  /** Null when the entry is gone. */
  historyReplaceEntry(id: string, entry: NewVoiceInputHistoryEntry): VoiceInputHistoryEntry | null
  historyUpdateOutcome(id: string, outcome: VoiceInputHistoryOutcome): void
  historyDelete(id: string): Promise<void>
  getHistoryRevision(): number
  /** A failed file operation is reported once, until one succeeds again. */
  subscribeHistoryRevision(listener: (revision: number, failedOperation?: 'read' | 'write') => void): Off
}

/** Keeps the audio of failed takes on disk. No operation rejects. */
export interface FailedAudioStore {
  saveAudio(audio: CapturedTakeAudio): Promise<HistoryAudioAsset | null>
  readAudio(
    asset: Pick<HistoryAudioAsset, 'id' | 'format'>,
  ): Promise<{ readonly bytes: Uint8Array; readonly mimeType: string } | null>
  deleteAudio(asset: Pick<HistoryAudioAsset, 'id' | 'format'>): Promise<void>
}

import type { TranscriptionStatus } from '#renderer/data/notes/transcription-status'
import { MaterialSymbolIconClock, MaterialSymbolIconError } from '#renderer/icons/audio-icons'
import type { Glyph } from '#renderer/icons/glyph'
import { InterfaceIconTranscript, InterfaceIconWaveform } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/audio-workspace'
import { PageEmptyState } from '#renderer/ui/page-empty-state'

const STATES: Readonly<Record<TranscriptionStatus, { Icon: Glyph; title(): string; hint?(): string }>> = {
  pending: { Icon: InterfaceIconTranscript, title: m.transcriptPending, hint: m.transcriptPendingHint },
  running: { Icon: InterfaceIconWaveform, title: m.transcribing, hint: m.transcriptRunningHint },
  syncing: { Icon: InterfaceIconWaveform, title: m.transcriptSyncing },
  unconfirmed: { Icon: MaterialSymbolIconClock, title: m.transcriptUnconfirmed, hint: m.transcriptUnconfirmedHint },
  'no-speech': { Icon: InterfaceIconWaveform, title: m.transcriptSilent },
  failed: { Icon: MaterialSymbolIconError, title: m.transcriptFailed, hint: m.transcriptFailedHint },
  done: { Icon: InterfaceIconTranscript, title: m.transcriptEmpty },
}

export function TranscriptEmptyState({ outcome }: { outcome: TranscriptionStatus }) {
  const { Icon, title, hint } = STATES[outcome]
  return (
    <output data-testid="audio-transcript-empty" className="tscript-empty grid flex-1 place-items-center pb-24">
      <PageEmptyState icon={<Icon />} title={title()} message={hint?.()} />
    </output>
  )
}

import * as m from '#renderer/messages/voice-input-hud'
import type { VoiceInputComposeToolStage } from '#shared/voice-input-domain/compose-request'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { formatActivationShortcut } from '../shortcut-labels'
import { transcriptionFailureText } from '../transcription-failure-text'
import type { HudToastLayout } from './hud-toast-layout'

const STAGES = {
  notes: m.voiceHudStageNotes,
  todos: m.voiceHudStageTodos,
  chats: m.voiceHudStageChats,
  web: m.voiceHudStageWeb,
  generic: m.voiceHudStageGeneric,
} as const

export function toolStageText(stage: VoiceInputComposeToolStage): string {
  return STAGES[stage]()
}

function describeCapsule({ visual, retryableError }: VoiceInputSnapshot['hud']): string {
  switch (visual.statusKind) {
    case 'recording':
      return m.voiceHudListening()
    case 'transcribing':
      return m.voiceHudTranscribing()
    case 'thinking':
      return m.voiceHudThinking()
    case 'retryable-error':
      return retryableError === null ? '' : transcriptionFailureText(retryableError.failure.reason)
    case 'none':
      return ''
  }
}

/** The capsule's state as text: beside it where it has no room for that, and for screen readers. */
export function hudStatusText({ hud, activeShortcut }: VoiceInputSnapshot, layout: HudToastLayout): string {
  if (layout.activeToolStage !== null) return toolStageText(layout.activeToolStage)
  if (layout.showHandsFree) return m.voiceHudHandsFree({ keys: formatActivationShortcut(activeShortcut) })
  return layout.showDurationLimitTranscribing ? m.voiceHudLimitTranscribing() : describeCapsule(hud)
}

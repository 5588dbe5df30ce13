import { z } from 'zod'
import type { VoiceInputActivationShortcut } from './shortcut-chord'
import { validateVoiceInputActivationShortcut } from './voice-input-settings'

export const voiceInputShortcutSchema = z.custom<VoiceInputActivationShortcut>(
  (value) => validateVoiceInputActivationShortcut(value).valid,
)

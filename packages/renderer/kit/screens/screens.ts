import { AGENT_SCREENS } from './agent'
import { CALENDAR_SCREENS } from './calendar'
import { NOTE_SCREENS } from './notes'
import type { KitScreen } from './scene'
import { SETTINGS_SCREENS } from './settings'
import { VOICE_SCREENS } from './voice'

export const KIT_SCREENS: Readonly<Record<string, KitScreen>> = {
  ...NOTE_SCREENS,
  ...VOICE_SCREENS,
  ...AGENT_SCREENS,
  ...CALENDAR_SCREENS,
  ...SETTINGS_SCREENS,
}

import { useMemo } from 'react'
import { useVoiceInputSnapshot, voiceInputSnapshots } from '../snapshot/voice-input-snapshots'
import { createHudCallbacks } from './hud-callbacks'
import { VoiceInputHudView } from './voice-input-hud-view'

/** The window that floats over all applications while the user speaks. */
export function VoiceInputHudPage() {
  const snapshot = useVoiceInputSnapshot()
  const { presentationVersion } = snapshot.hud
  const callbacks = useMemo(() => createHudCallbacks(presentationVersion), [presentationVersion])
  return (
    <VoiceInputHudView snapshot={snapshot} getAudioLevel={voiceInputSnapshots.getAudioLevel} callbacks={callbacks} />
  )
}

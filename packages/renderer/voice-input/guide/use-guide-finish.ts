import { useRef, useState } from 'react'
import { voiceSettingsStore } from '../settings/voice-input-settings'
import { chosenPolishLevel, type VoiceGuideState } from './guide-state'

export type GuideSaveStatus = 'idle' | 'saving' | 'failed'

export function useGuideFinish(state: VoiceGuideState, onFinish: () => void) {
  const [saveStatus, setSaveStatus] = useState<GuideSaveStatus>('idle')
  const isSaving = useRef(false)

  async function finishVoiceGuide(): Promise<void> {
    if (isSaving.current) return
    // Someone who only renewed a permission has practised nothing and chosen nothing.
    if (state.permOnly) {
      onFinish()
      return
    }
    isSaving.current = true
    setSaveStatus('saving')
    const level = chosenPolishLevel(state)
    const { success } = await voiceSettingsStore.update({
      guideCompleted: true,
      enabled: true,
      ...(level !== undefined && { dictationPostProcessLevel: level }),
    })
    // A voice keyboard that does not start refuses the change, but only after it was saved.
    const isSaved = success || voiceSettingsStore.getSnapshot()?.guideCompleted === true
    // After a success the window closes, so the mark stays set.
    isSaving.current = isSaved
    if (isSaved) onFinish()
    else setSaveStatus('failed')
  }
  return { saveStatus, finish: () => void finishVoiceGuide() }
}

import { useEffect } from 'react'
import { rewriteVoiceText } from '#renderer/data/notes/ai-repo'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { getAccessToken } from '#renderer/foundation/session/session'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { toServerLanguageTag } from '#shared/identity/locale-names'
import type { VoiceGuideEvent, VoiceGuideState } from './guide-state'

async function runGuidePolishTry(text: string, signal: AbortSignal): Promise<VoiceGuideEvent> {
  try {
    const token = await getAccessToken()
    if (text === '' || token === '') return { type: 'polish-failed' }
    const language = toServerLanguageTag(getCurrentLocale())
    return { type: 'polish-ready', text: await rewriteVoiceText(token, text, language, signal) }
  } catch {
    // The request has reported its own failure.
    return { type: 'polish-failed' }
  }
}

/** In the dictation step the box receives the plain transcript, and the guide polishes it on request. */
export function useGuidePolishTry(
  { step, phase, unlocked, dictTyped }: VoiceGuideState,
  dispatch: (event: VoiceGuideEvent) => void,
): void {
  const wantsRawDictation = step === 'dict' && !unlocked
  useEffect(() => {
    if (!wantsRawDictation) return
    const setRaw = (active: boolean) =>
      void getDesktopBridge()?.voiceInput.command({ type: 'set_guide_raw_dictation', active })
    setRaw(true)
    return () => setRaw(false)
  }, [wantsRawDictation])

  const isPolishing = phase === 'polishing'
  useEffect(() => {
    if (!isPolishing) return
    const request = new AbortController()
    void runGuidePolishTry(dictTyped.trim(), request.signal).then((event) => {
      if (!request.signal.aborted) dispatch(event)
    })
    return () => request.abort()
  }, [isPolishing, dictTyped, dispatch])
}

import { useEffect } from 'react'
import { rewriteVoiceText } from '#renderer/data/notes/ai-repo'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { getAccessToken } from '#renderer/foundation/session/session'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import type { AppLocale } from '#shared/identity/app-locale'
import type { VoiceGuideEvent, VoiceGuideState } from './guide-state'

const BACKEND_LANGUAGES: Partial<Record<AppLocale, string>> = { 'zh-CN': 'zh-Hans', 'zh-TW': 'zh-Hant' }

async function runGuidePolishTry(text: string, signal: AbortSignal): Promise<VoiceGuideEvent> {
  const locale = getCurrentLocale()
  try {
    const token = await getAccessToken()
    if (text === '' || token === '') return { type: 'polish-failed' }
    return {
      type: 'polish-ready',
      text: await rewriteVoiceText(token, text, BACKEND_LANGUAGES[locale] ?? locale, signal),
    }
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

import { useEffect, useEffectEvent, useRef } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'
import { createShortcutProbeTester, type ProbeNotification } from './shortcut-probe'

/** Probes the chords for as long as the calling component is mounted. */
export function useShortcutProbe(onNotification: (notification: ProbeNotification) => void): void {
  const isReady = useVoiceInputListenerDiagnostics().nativeListenerStatus.kind === 'ready'
  const tester = useRef<ReturnType<typeof createShortcutProbeTester>>(null)
  const notify = useEffectEvent(onNotification)
  const isListenerReady = useEffectEvent(() => isReady)

  useEffect(() => {
    const bridge = getDesktopBridge()?.voiceInput
    if (bridge === undefined) return
    tester.current = createShortcutProbeTester({ bridge, view: window, isListenerReady, notify })
    return tester.current.dispose
  }, [])

  useEffect(() => {
    if (isReady) tester.current?.noteListenerReady()
  }, [isReady])
}

import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { registerDiagnosticProbe } from '#shared/diagnostic-feedback/probe-registry'

function describePage() {
  const { width, height } = screen
  return {
    isOnline: navigator.onLine,
    isVisible: document.visibilityState === 'visible',
    language: document.documentElement.lang,
    theme: document.documentElement.classList.contains('dark') ? 'dark' : 'light',
    window: { width: innerWidth, height: innerHeight, scale: devicePixelRatio },
    screen: { width, height },
    openForMs: Math.round(performance.now()),
  }
}

/** Adds what every report should say. The features add their own probes. */
export function registerPageProbes(): () => void {
  const bridge = getDesktopBridge()
  const removers = [registerDiagnosticProbe({ id: 'page', collect: describePage })]
  if (bridge !== null) {
    const collect = async () => unwrapIpcResult(await bridge.voiceInput.getDiagnostics())
    removers.push(registerDiagnosticProbe({ id: 'voice-input', collect }))
  }
  return () => {
    for (const remove of removers) remove()
  }
}

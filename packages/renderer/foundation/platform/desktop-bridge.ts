import type { DesktopBridge } from '#shared/ipc/desktop-bridge'

declare global {
  interface Window {
    readonly __TESSALOOM__?: DesktopBridge
  }
}

/** The page's bridge to the core; null in an ordinary browser. */
export function getDesktopBridge(): DesktopBridge | null {
  return globalThis.window?.__TESSALOOM__ ?? null
}

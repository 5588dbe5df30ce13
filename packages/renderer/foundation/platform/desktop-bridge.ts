import type { DesktopBridge } from '#shared/ipc/desktop-bridge'

declare global {
  interface Window {
    readonly __TESSALOOM__?: DesktopBridge
  }
}

/** The page's way to the core; null in a page that runs in an ordinary browser. */
export function getDesktopBridge(): DesktopBridge | null {
  return globalThis.window?.__TESSALOOM__ ?? null
}

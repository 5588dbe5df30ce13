/*
 * Types the desktop bridge that tests call through the page's `window`.
 */
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'

declare global {
  interface Window {
    readonly __TESSALOOM__: DesktopBridge
  }
}

import { redirect } from '@tanstack/react-router'
import { getDesktopBridge } from '../platform/desktop-bridge'

/** For pages that only mean something in a window of the application. From a browser's address bar they lead home. */
export function requireDesktop(): void {
  // The document is loaded anew, because one that began as an overlay has no page around its screen.
  if (getDesktopBridge() === null) throw redirect({ href: '/', reloadDocument: true })
}

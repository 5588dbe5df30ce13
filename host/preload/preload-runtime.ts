// Runs before the first script of every page, in the page's world but inside a closure. Gives the window's preload
// script what Electron would: `electron`, `process` and its view of the page.

import type { PageConfig } from '../ipc/page-messages'
import { createAddresses } from '../network/addresses'
import { replaceBrowserShortcuts } from './browser-keys'
import { createContextBridge } from './context-bridge'
import { withholdDragAreas } from './drag-areas'
import { createWebUtils } from './file-paths'
import { reportInput } from './input-events'
import { createIpcRenderer, RefusedRequestError } from './ipc-renderer'
import { askBeforeMedia } from './media-permission'
import { offerMouseEvents } from './mouse-events'
import { mapPageAddresses } from './page-addresses'
import { showPageDialogs } from './page-dialogs'
import { createPageView } from './page-view'
import { holdUnload } from './unload'
import { askBeforeOpening } from './window-opening'

/** The core defines these around this script. */
declare const hostConfig: PageConfig
declare const runPreloadScript: (
  require: (name: string) => unknown,
  process: object,
  window: Window,
  location: Location,
) => void

/** A DevTools binding, which the core's wrapper removes from the page's window. */
declare const hostReportUnload: (message: string) => void

const addresses = createAddresses(hostConfig.addresses)
const ipcRenderer = createIpcRenderer(hostConfig)
const electron = { ipcRenderer, contextBridge: createContextBridge(), webUtils: createWebUtils(ipcRenderer) }

function requireModule(name: string): unknown {
  if (name === 'electron' || name === 'electron/renderer') return electron
  throw new Error(`module not found: ${name}`)
}

const preloadProcess = { ...hostConfig.process, type: 'renderer', sandboxed: true, contextIsolated: true, env: {} }

mapPageAddresses(addresses)
holdUnload(hostReportUnload)
if (hostConfig.isFrameless) withholdDragAreas()
reportInput(ipcRenderer)
offerMouseEvents(ipcRenderer)
replaceBrowserShortcuts((press) => ipcRenderer.send('-shortcut', press))
showPageDialogs(ipcRenderer)
askBeforeMedia((...use) => ipcRenderer.invoke('-use-media', ...use) as Promise<boolean>)
askBeforeOpening(addresses, {
  mayOpen: (request) => Boolean(ipcRenderer.sendSync('-open-window', request)),
  leave: (url) => ipcRenderer.send('-leave', url),
})
const page = createPageView(addresses)
try {
  runPreloadScript(requireModule, preloadProcess, page, page.location)
} catch (error) {
  if (!(error instanceof RefusedRequestError)) throw error
  // The core has destroyed this window while it was loading. In Electron its page would be gone already.
  console.warn(error)
  window.stop()
}

import { z } from 'zod'

const POPUP_NAME = 'tessaloom-mcp-oauth'
const POPUP_SIZE = { width: 480, height: 720 }
const MARKER_KEY = 'tessaloom:mcp-oauth-popup'
const MARKER_LIFETIME_MS = 600_000

const markerSchema = z.object({
  id: z.string().min(1),
  markedAt: z.number(),
  provider: z.string().min(1).optional().catch(undefined),
})

/** Kept in the popup's session storage, where the result page finds out which flow opened it. */
export type PopupFlowMarker = z.infer<typeof markerSchema>

type StorageWindow = Pick<Window, 'sessionStorage'>

const ownWindow = () => globalThis.window as Window | undefined

/** Reading the property of a foreign or restricted window throws. */
function withStorage<Result>(target: StorageWindow | undefined, use: (storage: Storage) => Result): Result | null {
  try {
    return target?.sessionStorage ? use(target.sessionStorage) : null
  } catch {
    return null
  }
}

function centered(start: number | undefined, outer: number, screen: number, size: number): number {
  return (start ?? 0) + Math.max(0, ((outer || screen) - size) / 2)
}

/** Opens a blank, marked popup. It must run while the click is handled, before any address is known. */
export function openOAuthPopup(provider?: string): Window | null {
  const page = ownWindow()
  if (page === undefined) return null
  const { width, height } = POPUP_SIZE
  const left = centered(page.screenX, page.outerWidth, page.screen.width, width)
  const top = centered(page.screenY, page.outerHeight, page.screen.height, height)
  const features = `popup=yes,width=${width},height=${height},left=${left},top=${top}`
  const popup = page.open('about:blank', POPUP_NAME, features)
  if (popup) markPopupFlow(popup, { provider })
  return popup
}

export function markPopupFlow(
  popup: StorageWindow | undefined = ownWindow(),
  flow: string | { readonly flowId?: string; readonly provider?: string } = {},
): PopupFlowMarker | null {
  const { flowId = crypto.randomUUID(), provider } = typeof flow === 'string' ? { flowId: flow } : flow
  const marker = { id: flowId, markedAt: Date.now(), ...(provider && { provider }) }
  return withStorage(popup, (storage) => {
    storage.setItem(MARKER_KEY, JSON.stringify(marker))
    return marker
  })
}

/** Null for a marker that is missing, damaged, too old, or of another provider. */
export function readPopupFlowMarker(
  popup: StorageWindow | undefined = ownWindow(),
  provider?: string,
): PopupFlowMarker | null {
  const marker = withStorage(popup, (storage) => markerSchema.parse(JSON.parse(storage.getItem(MARKER_KEY) ?? '')))
  if (marker === null || Date.now() - marker.markedAt >= MARKER_LIFETIME_MS) return null
  return provider && marker.provider && marker.provider !== provider ? null : marker
}

export function clearPopupFlowMarker(popup: StorageWindow | undefined = ownWindow()): void {
  withStorage(popup, (storage) => storage.removeItem(MARKER_KEY))
}

export function closeOAuthPopup(popup: Window): void {
  try {
    popup.close()
  } catch {
    // A provider's page can cut the popup off; then the user closes it.
  }
}

export function focusOAuthPopup(popup: Window): void {
  try {
    popup.focus()
  } catch {
    // As above.
  }
}

import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getClientId } from '#renderer/foundation/platform/client-id'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { toastApi } from '#renderer/ui/toast-api'
import { isSameTarget } from '#shared/ipc/content-target'
import type { ContentWindowLocation, ContentWindowTarget } from '#shared/ipc/content-windows'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { answerLeaveRequests } from '../leave/answer-leave-requests'
import { leaveRegistry } from '../leave/leave-registry'

const locations = createExternalStore<readonly ContentWindowLocation[]>([])

function findWindowId(
  list: readonly ContentWindowLocation[],
  target: ContentWindowTarget | null | undefined,
): string | null {
  return list.find((location) => isSameTarget(target, location.target))?.windowId ?? null
}

/** Follows the detached windows and answers the core's leave requests. Called once, before the page renders. */
export function startContentWindowStore(bridge: DesktopBridge): void {
  locations.set(bridge.contentWindows.initial.locations)
  bridge.contentWindows.onChanged((list) => {
    locations.set(list)
    // A move that succeeds ends with its new location, not with a "resume".
    if (findWindowId(list, leaveRegistry.leaving.get()?.request.target) !== null) leaveRegistry.endLeave()
  })
  answerLeaveRequests(bridge)
}

export function isContentWindowSupported(): boolean {
  return getDesktopBridge()?.env.os === 'mac'
}

/** What this window shows when it is a content window; null in every other window. */
export function getInitialContentWindowTarget(): ContentWindowTarget | null {
  return getDesktopBridge()?.contentWindows.initial.target ?? null
}

export function isContentWindowPage(): boolean {
  return getInitialContentWindowTarget() !== null
}

/** Whether a linked note or folder opens in this window. A detached window keeps its content. */
export function useInPlaceNavigation(): boolean {
  return !isContentWindowPage()
}

/** Which window has the content: this content window, another one, or none, so that any page may show it. */
export function useContentLocation(target: ContentWindowTarget | null): 'here' | 'elsewhere' | 'none' {
  const windowId = findWindowId(useStore(locations), target)
  if (windowId === null) return 'none'
  return windowId === getDesktopBridge()?.contentWindows.initial.windowId ? 'here' : 'elsewhere'
}

export function isDetached(target: ContentWindowTarget): boolean {
  return findWindowId(locations.get(), target) !== null
}

export function noteWindowRoute(noteId: string): string {
  return `/boards/${encodeURIComponent(noteId)}`
}

export function folderWindowRoute(folderId: string): string {
  return `/boards?${new URLSearchParams({ topicId: JSON.stringify(folderId) })}`
}

/** The core has logged and reported the failure. The texts are loaded here to keep them out of the page's start. */
async function showFailure(text: 'contentWindowOpenFailed' | 'mainWindowRouteFailed'): Promise<void> {
  const m = await import('#renderer/messages/content-windows')
  toastApi.error(m[text]())
}

/** Moves the content into its own window, or brings that window to the front. Never rejects. */
export async function openContentWindow(target: ContentWindowTarget): Promise<void> {
  const reply = await getDesktopBridge()?.contentWindows.open(target, getClientId())
  if (reply?.success === false) await showFailure('contentWindowOpenFailed')
}

/** Shows a route in the main window. Never rejects, but resolves with whether the route is shown. */
export async function openMainWindowRoute(route: string): Promise<boolean> {
  const reply = await getDesktopBridge()?.contentWindows.navigate(route)
  if (reply?.success === false && reply.error.code !== 'OPERATION_CANCELLED') await showFailure('mainWindowRouteFailed')
  return reply?.success === true
}

/** Asks this page's window to close, which runs the leave protocol. */
export function closeOwnWindow(): void {
  const bridge = getDesktopBridge()
  void bridge?.windows.close(bridge.contentWindows.initial.windowId)
}

/** Closes the window of a chat that was deleted. */
export function forgetContentWindowSession(sessionId: string): void {
  const windowId = findWindowId(locations.get(), { kind: 'chat', id: sessionId })
  if (windowId !== null) void getDesktopBridge()?.windows.close(windowId)
}

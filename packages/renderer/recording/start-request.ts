import type { RegisteredRouter } from '@tanstack/react-router'
import { createListeners } from '#shared/state/listeners'

export const RECORDING_ROUTE_PATH = '/recording'

/** "now" is taken by the recording page, "gated" by the access gate, which first asks for permissions. */
export type StartRequestKind = 'now' | 'gated'

declare module '@tanstack/react-router' {
  interface HistoryState {
    recordingStartId?: string
  }
}

const listeners = createListeners()
let pending: { readonly kind: StartRequestKind; readonly id: string } | null = null

function request(kind: StartRequestKind): void {
  pending = { kind, id: crypto.randomUUID() }
  listeners.emit()
}

/**
 * Starts a recording on its page. The way there carries the request: when unsaved work keeps the user on another page,
 * nothing starts at a later visit either.
 */
export function startOnRecordingPage(router: RegisteredRouter): void {
  const isThere = isRecordingRoutePath(router.state.location.pathname)
  request('now')
  if (!isThere) void router.navigate({ to: RECORDING_ROUTE_PATH, state: { recordingStartId: pending?.id } })
}

export const announceRecordingStartRequest = (): void => request('gated')

export const subscribeStartRequests = listeners.add

/** Whether a request of this kind was waiting. It is taken only once. */
export function takePendingStartRequest(kind: StartRequestKind): boolean {
  if (pending?.kind !== kind) return false
  pending = null
  return true
}

/** The same for the request that has led to the page which is shown now. */
export function takeArrivedStartRequest({ state: { location } }: RegisteredRouter): boolean {
  return pending !== null && location.state.recordingStartId === pending.id && takePendingStartRequest('now')
}

export function isRecordingRoutePath(path: string): boolean {
  return path === RECORDING_ROUTE_PATH || path.startsWith(`${RECORDING_ROUTE_PATH}/`)
}

export const RECORDING_ROUTE_PATH = '/recording'

/** "now" is taken by the recording page, "gated" by the access gate, which first asks for permissions. */
export type StartRequestKind = 'now' | 'gated'

const listeners = new Set<() => void>()
let pending: StartRequestKind | null = null

function request(kind: StartRequestKind): void {
  pending = kind
  for (const listener of [...listeners]) listener()
}

export const startRecordingRequest = (): void => request('now')

export const announceRecordingStartRequest = (): void => request('gated')

export function subscribeStartRequests(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

/** Whether a request of this kind was waiting. It is taken only once. */
export function takePendingStartRequest(kind: StartRequestKind): boolean {
  if (pending !== kind) return false
  pending = null
  return true
}

export function isRecordingRoutePath(path: string): boolean {
  return path === RECORDING_ROUTE_PATH || path.startsWith(`${RECORDING_ROUTE_PATH}/`)
}

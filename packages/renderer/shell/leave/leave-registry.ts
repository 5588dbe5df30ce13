import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import type { Off } from '#shared/state/disposables'

export interface LeaveHandler {
  handleRequest(request: ContentLeaveRequest): Promise<boolean>
  /** Whether a reload has to go through the leave protocol. */
  holdsWork(): boolean
}

interface Leaving {
  readonly request: ContentLeaveRequest
  readonly handlers: readonly LeaveHandler[]
}

/** Everything in one window that has a say when the window is left. */
export interface LeaveRegistry {
  /** The leave in progress, from its "prepare" to its "resume". */
  readonly leaving: ExternalStore<Leaving | null>
  /** An owner guards an area of the page. */
  registerOwner(handler: LeaveHandler): Off
  /** An observer belongs to the page as a whole, and is released after the owners. */
  registerObserver(handler: LeaveHandler): Off
  handleContentLeaveRequest(request: ContentLeaveRequest): Promise<boolean>
  /** Ends the leave in progress when the core sends no "resume" for it. */
  endLeave(): void
  holdsWork(): boolean
}

function addTo(handlers: Set<LeaveHandler>): (handler: LeaveHandler) => Off {
  return (handler) => {
    handlers.add(handler)
    return () => void handlers.delete(handler)
  }
}

async function askAll(handlers: readonly LeaveHandler[], request: ContentLeaveRequest): Promise<boolean> {
  return (await Promise.all(handlers.map((handler) => handler.handleRequest(request)))).every(Boolean)
}

function createLeaveRegistry(): LeaveRegistry {
  const owners = new Set<LeaveHandler>()
  const observers = new Set<LeaveHandler>()
  const leaving = createExternalStore<Leaving | null>(null)
  const current = () => [...owners, ...observers]

  async function release(prepared: readonly LeaveHandler[], request: ContentLeaveRequest): Promise<boolean> {
    // Whoever joined after "prepare" is asked now. In a window that was still loading, that is everybody.
    const newcomers = current().filter((handler) => !prepared.includes(handler))
    const handlers = [...prepared, ...newcomers]
    leaving.set({ request, handlers })
    if (!(await askAll(newcomers, { ...request, action: 'prepare' }))) return false
    let allowed = true
    for (const handler of handlers) allowed = (await handler.handleRequest(request)) && allowed
    return allowed
  }

  async function handleContentLeaveRequest(request: ContentLeaveRequest): Promise<boolean> {
    if (request.action === 'prepare') {
      const handlers = current()
      const answer = askAll(handlers, request)
      leaving.set({ request, handlers })
      return answer
    }
    const leave = leaving.get()
    if (leave === null && request.action === 'release') return release([], request)
    if (leave?.request.operationId !== request.operationId) return false
    if (request.action === 'release') return release(leave.handlers, request)
    leaving.set(null)
    return askAll(leave.handlers, request)
  }

  return {
    leaving,
    registerOwner: addTo(owners),
    registerObserver: addTo(observers),
    handleContentLeaveRequest,
    endLeave() {
      const leave = leaving.get()
      if (leave !== null) void handleContentLeaveRequest({ ...leave.request, action: 'resume' })
    },
    holdsWork: () => current().some((handler) => handler.holdsWork()),
  }
}

export const leaveRegistry = createLeaveRegistry()

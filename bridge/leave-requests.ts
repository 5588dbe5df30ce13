import { platformChannels } from '#shared/ipc/channels'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import type { Off } from '#shared/ipc/desktop-bridge'
import { listen, send } from './core'

let leaveResponders = 0

/** Acknowledges a leave request at once, and tells the core whether the page has a handler for it. */
export function confirmLeaveRequests(): void {
  listen(platformChannels.contentWindows.request, (request) => {
    const { requestId } = request as ContentLeaveRequest
    send(platformChannels.contentWindows.received, requestId, leaveResponders > 0)
  })
}

export function onLeaveRequest(listener: (request: ContentLeaveRequest) => void): Off {
  leaveResponders += 1
  const stopListening = listen(platformChannels.contentWindows.request, (request) =>
    listener(request as ContentLeaveRequest),
  )
  let removed = false
  return () => {
    if (removed) return
    removed = true
    leaveResponders -= 1
    stopListening()
  }
}

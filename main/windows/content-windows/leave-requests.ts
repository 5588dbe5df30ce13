import { randomUUID } from 'node:crypto'
import type { BrowserWindow, WebContents } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import { createDeferred } from '#shared/async/deferred'
import { platformChannels } from '#shared/ipc/channels'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'

/** A page that does not confirm a request within this time hangs, and the user decides about it. */
export const RECEIPT_TIMEOUT_MS = 5000

export type LeaveOperation = Omit<ContentLeaveRequest, 'requestId' | 'action'>

export interface LeaveRequestsOptions {
  /** False for a page that holds no work and cannot answer, such as the crash page. */
  showsOwnDocument(page: WebContents): boolean
  /** Asks the user whether to give up a page that hangs. */
  confirmUnanswered(window: BrowserWindow, intent: LeaveOperation['intent']): Promise<boolean>
}

interface AcquireConditions {
  /** Checked before each request, and at the end. */
  live?(): boolean
  /** The last chance to stay. It comes before the first release, because a release ends a running recording. */
  confirm?(): Promise<boolean>
}

export interface LeaveRequests {
  ask(window: BrowserWindow | null, action: 'prepare' | 'release', operation: LeaveOperation): Promise<boolean>
  /** Asks every owner to prepare, then every owner to release. Stops at the first refusal, or failed condition. */
  acquire(
    owners: readonly (BrowserWindow | null)[],
    operation: LeaveOperation,
    conditions?: AcquireConditions,
  ): Promise<boolean>
  resume(window: BrowserWindow | null, operation: LeaveOperation): void
  received(window: BrowserWindow, requestId: string, answering: boolean): void
  reply(window: BrowserWindow, requestId: string, allowed: boolean): void
  refuseAll(): void
}

interface PendingAnswer {
  readonly window: BrowserWindow
  settle(allowed: boolean): void
  receive(): void
}

export function isAlive(window: BrowserWindow | null): window is BrowserWindow {
  return window !== null && !window.isDestroyed()
}

export function newLeaveOperation(details: Omit<LeaveOperation, 'operationId'> = {}): LeaveOperation {
  return { operationId: randomUUID(), ...details }
}

/** Sends the messages of the leave protocol and matches the pages' answers to them. */
export function createLeaveRequests({ showsOwnDocument, confirmUnanswered }: LeaveRequestsOptions): LeaveRequests {
  const pending = new Map<string, PendingAnswer>()

  const ask: LeaveRequests['ask'] = async (window, action, operation) => {
    if (!isAlive(window)) return true
    const page = window.webContents
    if (page.isCrashed() || !showsOwnDocument(page)) return true

    const requestId = randomUUID()
    const answer = createDeferred<boolean | 'none'>()
    const refuse = () => answer.resolve(false)
    const giveUp = () => answer.resolve('none')
    const send = () =>
      sendToWindow(window, platformChannels.contentWindows.request, { ...operation, action, requestId })
    const timer = setTimeout(giveUp, RECEIPT_TIMEOUT_MS)
    pending.set(requestId, {
      window,
      settle: answer.resolve,
      receive() {
        clearTimeout(timer)
        page.off('dom-ready', send)
        page.once('did-navigate', refuse)
      },
    })
    window.once('closed', refuse)
    page.once('unresponsive', giveUp)
    page.once('render-process-gone', refuse)
    // What a window was sent while it was still loading is lost.
    page.on('dom-ready', send)
    send()

    const allowed = await answer.promise
    clearTimeout(timer)
    pending.delete(requestId)
    window.off('closed', refuse)
    page.off('unresponsive', giveUp)
    page.off('render-process-gone', refuse)
    page.off('dom-ready', send)
    page.off('did-navigate', refuse)
    if (allowed !== 'none') return allowed
    if (!(await confirmUnanswered(window, operation.intent))) return false
    // Closing it in the ordinary way would wait for the page.
    if (!window.isDestroyed()) window.destroy()
    return true
  }

  function findPending(window: BrowserWindow, requestId: string): PendingAnswer | undefined {
    const answer = pending.get(requestId)
    return answer?.window === window ? answer : undefined
  }

  return {
    ask,
    async acquire(owners, operation, { live = () => true, confirm } = {}) {
      for (const action of ['prepare', 'release'] as const) {
        if (action === 'release' && confirm !== undefined && !(await confirm())) return false
        for (const owner of owners) {
          if (!live() || !(await ask(owner, action, operation))) return false
        }
      }
      return live()
    },
    resume(window, operation) {
      if (window === null) return
      const request = { ...operation, action: 'resume', requestId: randomUUID() } as const
      sendToWindow(window, platformChannels.contentWindows.request, request)
    },
    received(window, requestId, answering) {
      const answer = findPending(window, requestId)
      // From here on the user may be reading a question, so there is no time limit.
      answer?.receive()
      if (!answering) answer?.settle(true)
    },
    reply: (window, requestId, allowed) => findPending(window, requestId)?.settle(allowed),
    refuseAll() {
      for (const answer of pending.values()) answer.settle(false)
    },
  }
}

import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { subscribeAuthChange } from '#renderer/foundation/session/session'
import { toastApi } from '#renderer/ui/toast-api'

export const TOAST_LIMIT = 5
/** Of what was not saved. A later failure takes the notice's place, and another try takes it away. */
export const FAILURE_ID = 'save-failure'
const DURATION_MS = { success: 3000, alert: 6000, error: 10_000, syncing: 30_000 }

type ToastTone = 'success' | 'syncing' | 'info' | 'error'

export interface CalendarToast {
  readonly uid: number
  /** The stack is sorted by it, highest first. */
  readonly seq: number
  readonly key: string
  readonly message: string
  readonly tone: ToastTone
  readonly durationMs: number
}

export interface ToastOptions {
  readonly tone?: ToastTone
  /** A notice with the id of an earlier one replaces it. */
  readonly id?: string
  readonly durationMs?: number
  /** Keeps the earlier notice's place. The default for ids that start with "op:". */
  readonly preserveOrder?: boolean
}

export function createToastStore() {
  const toasts = createExternalStore<readonly CalendarToast[]>([])
  const timers = new Map<number, { leftMs: number; startedAtMs: number; handle?: ReturnType<typeof setTimeout> }>()
  const seqById = new Map<string, number>()
  let lastUid = 0
  let lastSeq = 0
  let isPaused = false

  function stopTimer(uid: number): void {
    clearTimeout(timers.get(uid)?.handle)
    timers.delete(uid)
  }

  function startTimer(uid: number, leftMs: number): void {
    stopTimer(uid)
    const handle = isPaused ? undefined : setTimeout(() => dismiss(uid), leftMs)
    timers.set(uid, { leftMs, startedAtMs: Date.now(), handle })
  }

  function dismiss(uid: number): void {
    stopTimer(uid)
    toasts.set(toasts.get().filter((toast) => toast.uid !== uid))
  }

  function showToast(message: string, options: ToastOptions = {}): void {
    const id = options.id?.trim() || undefined
    const { tone = 'success', preserveOrder = id?.startsWith('op:') } = options
    const usual = id === undefined && tone === 'success' ? 'success' : 'alert'
    const durationMs = options.durationMs ?? DURATION_MS[tone === 'syncing' || tone === 'error' ? tone : usual]
    const uid = toasts.get().find(({ key }) => key === id)?.uid ?? ++lastUid
    const seq = (id !== undefined && preserveOrder ? seqById.get(id) : undefined) ?? ++lastSeq
    if (id !== undefined) seqById.set(id, seq)

    const toast = { uid, seq, key: id ?? `toast:${uid}`, message, tone, durationMs }
    const stack = [toast, ...toasts.get().filter((other) => other.uid !== uid)]
    stack.sort((a, b) => b.seq - a.seq)
    startTimer(uid, durationMs)
    for (const dropped of stack.splice(TOAST_LIMIT)) stopTimer(dropped.uid)
    toasts.set(stack)
  }

  /** While paused, no notice runs out. */
  function setPaused(paused: boolean): void {
    if (paused === isPaused) return
    isPaused = paused
    for (const [uid, { leftMs, startedAtMs }] of [...timers]) {
      startTimer(uid, paused ? leftMs - (Date.now() - startedAtMs) : leftMs)
    }
  }

  function dismissById(id: string): void {
    for (const { uid, key } of toasts.get()) if (key === id) dismiss(uid)
  }

  return { toasts, showToast, dismiss, dismissById, setPaused }
}

export const calendarToasts = createToastStore()

// The next user has no business with them.
subscribeAuthChange(() => {
  for (const { uid } of calendarToasts.toasts.get()) calendarToasts.dismiss(uid)
})

let hostCount = 0

/** Marks the stack as drawn, until the returned function is called. */
export function registerToastHost(): () => void {
  hostCount += 1
  return () => {
    hostCount -= 1
  }
}

/** A write can fail after the user has left the calendar. That notice goes to the page's own toasts. */
export function showToast(message: string, options?: ToastOptions): void {
  if (hostCount > 0) {
    calendarToasts.showToast(message, options)
    return
  }
  // What it replaces is no longer true at the next visit.
  if (options?.id !== undefined) dismissToast(options.id)
  if (options?.tone === 'error') toastApi.error(message)
}

export function dismissToast(id: string): void {
  calendarToasts.dismissById(id)
}

interface Deadline {
  readonly id: number
  /** Null while the countdown is paused. */
  readonly deadlineMs: number | null
}

export interface DeadlineTimer {
  /** Follows the deadline; without one nothing is awaited. */
  sync(deadline: Deadline | undefined): void
}

/** Fires once when a deadline passes, unless the deadline was replaced. */
export function createDeadlineTimer(now: () => number, onElapsed: (id: number) => void): DeadlineTimer {
  let armed: { readonly id: number; readonly deadlineMs: number; readonly timer: NodeJS.Timeout } | undefined

  return {
    sync(deadline) {
      const deadlineMs = deadline?.deadlineMs ?? null
      if (armed !== undefined && armed.id === deadline?.id && armed.deadlineMs === deadlineMs) return
      clearTimeout(armed?.timer)
      armed = undefined
      if (deadline === undefined || deadlineMs === null) return
      const { id } = deadline
      const timer = setTimeout(
        () => {
          armed = undefined
          onElapsed(id)
        },
        Math.max(0, deadlineMs - now()),
      )
      armed = { id, deadlineMs, timer }
    },
  }
}

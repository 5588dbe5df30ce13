import type { QuitTarget } from '#main/lib/core'

export interface QuitGuardOptions {
  /** Asks the pages and the user, and runs `commit` when all agree. */
  prepare(commit: () => Promise<void>): Promise<boolean>
  /** Stops the services and waits until their data is safe. */
  finalize(target: QuitTarget): Promise<void>
  /** Repeats the quit request. */
  quit(): void
  /** Runs when an approved quit request passes. */
  onQuitting(): void
  /** Puts the application back into its running state. */
  onError(target: QuitTarget, error?: unknown): Promise<void>
}

export interface QuitGuard {
  isApproved(): boolean
  onBeforeQuit(event: { preventDefault(): void }): void
  /** Starts an attempt to quit, or joins the running one. Resolves when it is approved or refused; never rejects. */
  requestQuit(): Promise<void>
  /** The same for a caller that has already asked the pages. */
  commitPrepared(exit?: () => Promise<boolean>): Promise<void>
}

/** Holds a quit request until the pages have agreed and the services have stopped, then lets the next one through. */
export function createAppQuitGuard({ prepare, finalize, quit, onQuitting, onError }: QuitGuardOptions): QuitGuard {
  let approved = false
  let pending: Promise<void> | null = null

  async function commit(exit?: () => Promise<boolean>): Promise<void> {
    await finalize(exit === undefined ? 'quit' : 'update')
    approved = true
    if (exit === undefined) quit()
    else if (!(await exit())) throw new Error('The update did not start the quit')
  }

  function attempt(work: () => Promise<unknown>, target: QuitTarget): Promise<void> {
    async function run(): Promise<void> {
      try {
        await work()
      } catch (error) {
        approved = false
        await onError(target, error)
      }
    }
    pending ??= run().finally(() => {
      pending = null
    })
    return pending
  }

  const requestQuit = () => (approved ? Promise.resolve() : attempt(() => prepare(() => commit()), 'quit'))

  return {
    isApproved: () => approved,
    requestQuit,
    commitPrepared: (exit) => attempt(() => commit(exit), exit === undefined ? 'quit' : 'update'),
    onBeforeQuit(event) {
      if (approved) {
        onQuitting()
        return
      }
      event.preventDefault()
      void requestQuit()
    },
  }
}

export interface QuitGuardOptions {
  /** Ends the services, and waits until what they hold is safe. */
  finalize(): Promise<void>
  /** Asks the host again to quit. */
  quit(): void
  /** Puts the application back into its running state when it could not be ended. */
  onError(error: unknown): void
}

export interface QuitGuard {
  onBeforeQuit(event: { preventDefault(): void }): void
}

/** Holds the first request to quit until the services have ended, then lets the second one through. */
export function createAppQuitGuard({ finalize, quit, onError }: QuitGuardOptions): QuitGuard {
  let approved = false
  let isEnding = false

  async function attempt(): Promise<void> {
    isEnding = true
    try {
      await finalize()
      approved = true
      // The host must not be asked from inside its own question.
      setImmediate(quit)
    } catch (error) {
      onError(error)
    } finally {
      isEnding = false
    }
  }

  return {
    onBeforeQuit(event) {
      if (approved) return
      event.preventDefault()
      if (!isEnding) void attempt()
    },
  }
}

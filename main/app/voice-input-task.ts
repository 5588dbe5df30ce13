import type { MainLogger } from '#main/diagnostics/logger'
import type { VoiceInputHelperName } from '#main/permission/registry'
import type { VoiceInputSystem } from '#main/voice-input/voice-input-system'
import type { DesktopVoiceInputOptions } from './voice-input-services'

export interface VoiceInputTask {
  /** Loads, builds and starts voice input. */
  run(options: DesktopVoiceInputOptions): Promise<void>
  /** Null before it was built, and after the application has begun to end. */
  getSystem(): VoiceInputSystem | null
  /** Restarts them, or remembers them until voice input stands. */
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  /** Ends voice input for good. */
  shutDown(): Promise<void>
}

/** Holds voice input for the rest of the core. Its code is read only after the first frame. */
export function createVoiceInputTask(log: MainLogger): VoiceInputTask {
  const pendingRestarts = new Set<VoiceInputHelperName>()
  let system: VoiceInputSystem | null = null

  function restartPending(started: VoiceInputSystem): void {
    // A listener that has just been started knows the permission already.
    if (started.isRunning()) pendingRestarts.delete('fn-listener')
    const names = [...pendingRestarts]
    pendingRestarts.clear()
    if (names.length > 0) started.restartHelpers(names)
  }

  return {
    async run(options) {
      const { createDesktopVoiceInput } = await import('./voice-input-services')
      if (options.isQuitting()) return
      const created = createDesktopVoiceInput(options)
      system = created
      try {
        await created.bootstrap()
      } finally {
        restartPending(created)
      }
    },
    getSystem: () => system,
    restartHelpers(names) {
      if (system !== null) system.restartHelpers(names)
      else for (const name of names) pendingRestarts.add(name)
    },
    async shutDown() {
      const ending = system
      system = null
      const result = await ending?.destroy()
      if (result === undefined || (result.cleanup === 'completed' && result.history.state !== 'timed-out')) return
      log.warn('voice-input', 'Shutdown wait incomplete', { cleanup: result.cleanup, history: result.history.state })
    },
  }
}

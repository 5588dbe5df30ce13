import type { BrowserWindow } from 'electron'
import type { MainLogger } from '#main/lib/logger'

type BootStage = 'appReady' | 'windowCreated' | 'domReady' | 'didFinishLoad' | 'firstShow'

type Stages = ReadonlyMap<BootStage, number>

export interface BootProfile {
  markBootStage(stage: BootStage): void
  /** Follows the first main window's page; later ones are not part of the start. */
  attachMainWindow(window: BrowserWindow): void
  markFirstWindowShown(): void
}

export function formatBootProfile(processStartMs: number, stages: Stages): Record<string, string> {
  const segment = (from: number | undefined, to: number | undefined) =>
    from === undefined || to === undefined ? 'absent' : `${Math.max(0, Math.round(to - from))}ms`
  return {
    processToReady: segment(processStartMs, stages.get('appReady')),
    readyToWindow: segment(stages.get('appReady'), stages.get('windowCreated')),
    windowToDomReady: segment(stages.get('windowCreated'), stages.get('domReady')),
    domReadyToFinishLoad: segment(stages.get('domReady'), stages.get('didFinishLoad')),
    totalToFirstShow: segment(processStartMs, stages.get('firstShow')),
  }
}

/** Records how long each start-up step took, and logs it once when the first window is shown. */
export function createBootProfile(options: { readonly log: MainLogger; readonly printJson: boolean }): BootProfile {
  const processStartMs = Date.now() - process.uptime() * 1000
  const stages = new Map<BootStage, number>()
  let reported = false

  function markBootStage(stage: BootStage): void {
    if (!stages.has(stage)) stages.set(stage, Date.now())
  }

  function report(): void {
    if (reported || !stages.has('firstShow') || !stages.has('didFinishLoad')) return
    reported = true
    options.log.info('boot', 'Boot profile', formatBootProfile(processStartMs, stages))
    if (options.printJson) {
      options.log.info('boot', `BOOT_PROFILE_JSON ${JSON.stringify({ processStartMs, ...Object.fromEntries(stages) })}`)
    }
  }

  return {
    markBootStage,
    attachMainWindow(window) {
      if (stages.has('windowCreated')) return
      markBootStage('windowCreated')
      window.webContents.once('dom-ready', () => markBootStage('domReady'))
      window.webContents.once('did-finish-load', () => {
        markBootStage('didFinishLoad')
        report()
      })
    },
    markFirstWindowShown() {
      markBootStage('firstShow')
      report()
    },
  }
}

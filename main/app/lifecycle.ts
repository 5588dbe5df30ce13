import type { App } from 'electron'
import { setAppQuitting } from '#main/diagnostics/expected-process-exits'
import type { Lifecycle, QuitStep, QuitTarget } from '#main/lib/core'
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import { withinBudget } from '#shared/async/within-budget'
import { createAppQuitGuard } from './quit-guard'

/** How long the pages have to save after a termination signal, and then the services. */
export const TERMINATE_BUDGET_MS = 5000

export interface AppLifecycleOptions {
  readonly app: Pick<App, 'quit' | 'exit' | 'relaunch'>
  readonly log: MainLogger
  readonly reporter: Pick<DesktopReporter, 'reportDesktopWarning'>
  /** Asks the pages and the user, and runs `commit` when all agree. */
  askToLeave(commit: () => Promise<void>): Promise<boolean>
  showMainWindow(): Promise<unknown>
}

export interface AppLifecycle extends Lifecycle {
  onBeforeQuit(event: { preventDefault(): void }): void
  /** Ends the application even when a page refuses or hangs. Pages and services get a limited time to save. */
  terminate(): Promise<void>
}

/** Joins the quit guard with the quit steps of the features. */
export function createAppLifecycle(options: AppLifecycleOptions): AppLifecycle {
  const { app, log, reporter } = options
  const steps: QuitStep[] = []
  let isQuitting = false
  let finalizing: Promise<void> | null = null

  function setQuitting(value: boolean): void {
    isQuitting = value
    setAppQuitting(value)
  }

  async function runSteps(target: QuitTarget): Promise<void> {
    setQuitting(true)
    for (const step of steps) await step.finalize(target)
  }

  function finalize(target: QuitTarget): Promise<void> {
    finalizing ??= runSteps(target)
    return finalizing
  }

  async function recover(target: QuitTarget, error: unknown): Promise<void> {
    log.error('lifecycle', 'Quit failed', { target, error: String(error) })
    finalizing = null
    setQuitting(false)
    for (const run of [...steps.map((step) => () => step.recover?.()), options.showMainWindow]) {
      try {
        await run()
      } catch (failure) {
        log.warn('lifecycle', 'Recovery after a failed quit failed', { error: String(failure) })
      }
    }
    if (target === 'update') return
    reporter.reportDesktopWarning('Application exit did not complete', { kind: 'window', key: ['quit-failed'] })
  }

  const guard = createAppQuitGuard({
    async prepare(commit) {
      for (const step of steps) if (step.confirm && !(await step.confirm())) return false
      return options.askToLeave(commit)
    },
    finalize,
    // Electron ignores a quit that is requested from inside its own quit handling.
    quit: () => setImmediate(() => app.quit()),
    onQuitting() {
      for (const step of steps) step.onQuitting?.()
    },
    onError: recover,
  })

  /** A relaunch cannot be taken back, so it is registered between the approval and the repeated quit request. */
  async function relaunchAfter(attempt: Promise<void>): Promise<void> {
    await attempt
    if (guard.isApproved()) app.relaunch()
  }

  async function terminate(): Promise<void> {
    await withinBudget(guard.requestQuit(), TERMINATE_BUDGET_MS)
    if (guard.isApproved()) {
      // A page that hangs from now on must not keep its window, and with it the process.
      setTimeout(() => app.exit(0), TERMINATE_BUDGET_MS).unref()
      return
    }
    const { kind } = await withinBudget(finalize('quit'), TERMINATE_BUDGET_MS)
    log.warn('lifecycle', 'Terminated without the consent of every page', { services: kind })
    app.exit(0)
  }

  return {
    isQuitting: () => isQuitting,
    onQuit: (step) => void steps.push(step),
    relaunch: () => relaunchAfter(guard.requestQuit()),
    relaunchPrepared: () => relaunchAfter(guard.commitPrepared()),
    commitPrepared: guard.commitPrepared,
    onBeforeQuit: guard.onBeforeQuit,
    terminate,
  }
}

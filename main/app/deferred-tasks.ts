/*
 * Runs postponed startup work and turns each failure into a log line and a report.
 */
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'

export interface DeferredTask {
  readonly name: string
  /**
   * It is taken off its task before the call, so it runs without `this`.
   */
  run(): Promise<void> | void
}

export interface DeferredTaskOptions {
  readonly log: MainLogger
  readonly reporter: Pick<DesktopReporter, 'reportDesktopError'>
}

/** Runs deferred tasks concurrently; one failure does not affect the others. */
export async function runDeferredTasks(
  tasks: readonly DeferredTask[],
  { log, reporter }: DeferredTaskOptions,
): Promise<void> {
  await Promise.all(
    tasks.map(async ({ name, run }) => {
      try {
        // Awaiting inside the `try` catches a synchronous throw as well as a rejection, so a
        // failing task does not cut `Promise.all` short.
        await run()
      } catch (error) {
        log.error('lifecycle', 'Deferred startup task failed', { task: name, error: String(error) })
        reporter.reportDesktopError(error, {
          kind: 'lifecycle',
          key: ['deferred-task', name],
          tags: { lifecycle_task: name },
          dedupKey: `lifecycle:deferred:${name}`,
        })
      }
    }),
  )
}

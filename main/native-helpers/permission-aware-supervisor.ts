/*
 * Adds two rules to the plain restart supervisor, both driven by the statuses passed to
 * `noteStatus`. A permission error blocks restarts until the helper is starting or ready again,
 * and readiness refills the restart budget only after it has lasted for the whole window. Exits
 * are passed on to the inner supervisor, which does the counting and the delays.
 */
import type { HelperExitInfo, HelperStatus } from './helper-process'
import { createRestartSupervisor, type RestartSupervisor, type RestartSupervisorOptions } from './restart-supervisor'

/** A helper has to stay ready this long before its restart budget is full again. */
const READY_WINDOW_MS = 30_000

export interface PermissionAwareSupervisorOptions extends RestartSupervisorOptions<HelperExitInfo> {
  onPermissionBlocked?(): void
}

export interface PermissionAwareSupervisor extends RestartSupervisor<HelperExitInfo> {
  noteStatus(status: HelperStatus): void
}

/** Supervises a helper that may lack a permission: it then waits for the grant and does not use up its restarts. */
export function createPermissionAwareSupervisor(options: PermissionAwareSupervisorOptions): PermissionAwareSupervisor {
  let blockedByPermission = false
  let disposed = false
  let readyWindow: NodeJS.Timeout | null = null
  const supervisor = createRestartSupervisor<HelperExitInfo>({
    ...options,
    // This is asked again when a restart delay ends, so a permission error reported during the
    // delay stops that restart too.
    shouldRestart: () => !blockedByPermission && options.shouldRestart(),
  })

  function cancelReadyWindow(): void {
    if (readyWindow !== null) clearTimeout(readyWindow)
    readyWindow = null
  }

  function startReadyWindow(): void {
    // A window that is already running is kept, so repeated 'ready' reports do not postpone its
    // end.
    readyWindow ??= setTimeout(() => {
      readyWindow = null
      supervisor.notifyReady()
    }, READY_WINDOW_MS)
  }

  return {
    notifyReady: supervisor.notifyReady,
    noteStatus(status) {
      if (disposed) return
      if (status.kind === 'ready') {
        blockedByPermission = false
        startReadyWindow()
        return
      }
      cancelReadyWindow()
      if (status.kind === 'starting') blockedByPermission = false
      if (status.kind === 'permission_error') {
        blockedByPermission = true
        options.onPermissionBlocked?.()
      }
    },
    handleUnexpectedExit(exit) {
      // Without this, the timer could refill the budget for a helper that has already exited.
      cancelReadyWindow()
      supervisor.handleUnexpectedExit(exit)
    },
    dispose() {
      disposed = true
      cancelReadyWindow()
      supervisor.dispose()
    },
  }
}

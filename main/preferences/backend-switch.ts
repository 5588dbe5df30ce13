import { type BackendCellId, findBackendCell } from '#shared/backend-api/cells'

export interface BackendSwitchSteps {
  clearStorageData(): Promise<void>
  clearAuthToken(): Promise<void>
  writeOverride(cellId: BackendCellId): void
  /** Quits without asking the pages again, and starts the application anew. */
  relaunch(): Promise<void>
}

/** Prepares a switch to another backend, which must not inherit the token or stored page data. */
export function planBackendSwitch(cellId: string, switchable: boolean, steps: BackendSwitchSteps): () => Promise<void> {
  if (!switchable) throw new Error('Backend environment switching is only available on internal builds.')
  const cell = findBackendCell(cellId)
  if (cell === null) throw new Error(`Unknown backend cell: ${cellId}`)
  return async () => {
    await steps.clearStorageData()
    await steps.clearAuthToken()
    steps.writeOverride(cell.id)
    await steps.relaunch()
  }
}

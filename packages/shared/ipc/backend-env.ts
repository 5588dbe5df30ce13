import type { BackendCellId, BackendEnv } from '../backend-api/cells'
import type { platformChannels } from './channels'

/** The backend that this process talks to, as pages know it. */
export interface BackendCellSnapshot {
  readonly cellId: string
  readonly backendEnv: BackendEnv
  readonly apiBaseUrl: string
  readonly source: 'cli' | 'override' | 'default'
  readonly switchable: boolean
  readonly options: readonly BackendCellId[]
}

export interface BackendEnvReads {
  [platformChannels.backendEnv.getSync]: BackendCellSnapshot
}

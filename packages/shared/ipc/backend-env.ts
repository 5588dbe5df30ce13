import { z } from 'zod'
import type { BackendCellId, BackendEnv } from '../backend-api/cells'
import { platformChannels } from './channels'
import { request } from './contract'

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

export const backendEnvRequests = {
  [platformChannels.backendEnv.switch]: request({ args: [z.string()], reply: z.void() }),
}

export type BackendEnv = 'prod' | 'test'
export type BackendCellId = 'cn-prod' | 'cn-test' | 'us-prod'
export type Edition = 'cn' | 'us'

export interface BackendCell {
  readonly id: BackendCellId
  readonly edition: Edition
  readonly backendEnv: BackendEnv
  /** The build-time environment file of the cell; nobody reads it at run time. */
  readonly envFile: string
  readonly apiBaseUrl: string
  readonly sentryEnvironment: 'production' | 'development'
}

// Until the company names its hosts they end in ".invalid", which never resolves, so no audio reaches a third party.
export const BACKEND_CELLS: readonly BackendCell[] = [
  {
    id: 'cn-prod',
    edition: 'cn',
    backendEnv: 'prod',
    envFile: '.env.cn',
    apiBaseUrl: 'https://api.cn.tessaloom.invalid/tessaloom/api',
    sentryEnvironment: 'production',
  },
  {
    id: 'cn-test',
    edition: 'cn',
    backendEnv: 'test',
    envFile: '.env.test',
    apiBaseUrl: 'https://api.test.tessaloom.invalid/tessaloom/api',
    sentryEnvironment: 'development',
  },
  {
    id: 'us-prod',
    edition: 'us',
    backendEnv: 'prod',
    envFile: '.env.us',
    apiBaseUrl: 'https://api.us.tessaloom.invalid/tessaloom/api',
    sentryEnvironment: 'production',
  },
]

export function findBackendCell(id: string): BackendCell | null {
  return BACKEND_CELLS.find((cell) => cell.id === id) ?? null
}

export function listBackendCellsForEdition(edition: Edition): readonly BackendCell[] {
  return BACKEND_CELLS.filter((cell) => cell.edition === edition)
}

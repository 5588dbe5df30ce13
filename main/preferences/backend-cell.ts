/*
 * Picks the backend cell from a command-line switch, then from the text of an override file, then
 * from the values built into the release. The first two count only in switchable builds and only
 * when they name a known cell. The result carries a Sentry environment besides the snapshot's
 * fields, and that extra is stripped before the snapshot is handed on.
 */
import { readTextSync, replaceFileSync } from '#main/lib/json-file'
import {
  type BackendCell,
  type BackendCellId,
  type BackendEnv,
  findBackendCell,
  listBackendCellsForEdition,
} from '#shared/backend-api/cells'
import type { ReleaseMetadata } from '#shared/identity/release-metadata'
import type { BackendCellSnapshot } from '#shared/ipc/backend-env'
import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'

export interface ResolvedBackendCell extends BackendCellSnapshot {
  readonly sentryEnvironment: 'production' | 'development'
}

const CELL_SWITCH = '--backend-env='

/**
 * Malformed text, a non-object or a cellId that is not a string gives null, so a damaged file
 * leads to the default and not to a failed start.
 */
function readOverriddenCell(text: string | null): BackendCell | null {
  const value = parseJson(text ?? '')
  return isJsonObject(value) && typeof value.cellId === 'string' ? findBackendCell(value.cellId) : null
}

/**
 * Decides which backend this process talks to. Public builds always take their own, so that no stray flag or file
 * moves them.
 */
export function resolveBackendCell(
  argv: readonly string[],
  readOverride: () => string | null,
  release: Pick<ReleaseMetadata, 'edition' | 'backendEnv' | 'apiBaseUrl' | 'sentryEnvironment'>,
  switchable: boolean,
): ResolvedBackendCell {
  const options: BackendCellId[] = switchable ? listBackendCellsForEdition(release.edition).map((cell) => cell.id) : []
  const choose = (cell: BackendCell, source: 'cli' | 'override'): ResolvedBackendCell => ({
    cellId: cell.id,
    backendEnv: cell.backendEnv,
    apiBaseUrl: cell.apiBaseUrl,
    sentryEnvironment: cell.sentryEnvironment,
    source,
    switchable,
    options,
  })

  if (switchable) {
    const named = argv.find((argument) => argument.startsWith(CELL_SWITCH))
    // The name is looked up by itself and not compared with options, so a us build accepts
    // cn-test. An unknown name gives null and falls through to the override file.
    const requested = named === undefined ? null : findBackendCell(named.slice(CELL_SWITCH.length).trim())
    if (requested !== null) return choose(requested, 'cli')
    const overridden = readOverriddenCell(readOverride())
    if (overridden !== null) return choose(overridden, 'override')
  }

  // Either sign is enough: a prod backend whose Sentry environment is development still reports as
  // development.
  const isTest = release.backendEnv === 'test' || release.sentryEnvironment === 'development'
  return {
    cellId: `${release.edition}-${release.backendEnv}`,
    backendEnv: release.backendEnv as BackendEnv,
    apiBaseUrl: release.apiBaseUrl,
    sentryEnvironment: isTest ? 'development' : 'production',
    source: 'default',
    switchable,
    options,
  }
}

export function toBackendCellSnapshot(cell: ResolvedBackendCell): BackendCellSnapshot {
  const { sentryEnvironment: _, ...snapshot } = cell
  return snapshot
}

export const readOverrideFile = readTextSync

/** Names the cell for the next start. */
export function writeBackendOverride(path: string, cellId: BackendCellId): void {
  replaceFileSync(path, `${JSON.stringify({ cellId }, null, 2)}\n`)
}

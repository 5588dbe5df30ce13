import { execFile } from 'node:child_process'
import { PERMISSION_KEYS, type PermissionKey } from '#shared/permission-domain/registry'
import { PERMISSION_ADAPTERS } from './registry'

const READ_TIMEOUT_MS = 2000

const REQUIRED_CELLS = PERMISSION_KEYS.filter((key) => PERMISSION_ADAPTERS[key].nativeReading)

/** What the helper sees, by permission. */
export type NativeCells = Readonly<Partial<Record<PermissionKey, string>>>

export type NativeFailure = 'helper-missing' | 'helper-protocol'

export type NativeReading = { readonly cells: NativeCells } | { readonly failure: NativeFailure }

/** Asks a new process for the permissions that a long-running one cannot read reliably. */
export function runNativeRead(helperPath: string | null): Promise<NativeReading> {
  if (helperPath === null) return Promise.resolve({ failure: 'helper-missing' })
  return new Promise((resolve) => {
    // A hung helper may ignore a milder signal.
    const limits = { encoding: 'utf8', timeout: READ_TIMEOUT_MS, killSignal: 'SIGKILL' } as const
    const child = execFile(helperPath, ['read'], limits, (error, stdout) => {
      // The line counts and not how the helper ended, unless it could not start or hung.
      if (error?.code === 'ENOENT') resolve({ failure: 'helper-missing' })
      else
        resolve(error?.killed || typeof error?.code === 'string' ? { failure: 'helper-protocol' } : readOutput(stdout))
    })
    child.stdin?.end()
  })
}

function readOutput(stdout: string): NativeReading {
  const line = stdout.split(/\r?\n/).find((text) => text.trim() !== '')
  const cells = parseLine(line ?? '')
  return cells === null ? { failure: 'helper-protocol' } : { cells }
}

/** The helper's cells, or null when the line lacks one. */
function parseLine(line: string): NativeCells | null {
  const value = parseObject(line)
  const cells = REQUIRED_CELLS.map((key) => [key, value[key]] as const)
  return cells.every(([, cell]) => typeof cell === 'string') ? Object.fromEntries(cells) : null
}

function parseObject(line: string): Record<string, unknown> {
  try {
    return { ...JSON.parse(line) }
  } catch {
    return {}
  }
}

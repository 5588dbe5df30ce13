import { execFile } from 'node:child_process'
import { z } from 'zod'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { KEYSTROKE_HELPER_BINARY } from './native-transaction-protocol'

const NOT_TRUSTED = 'not-trusted'
const helperErrorSchema = z.object({ error: z.string() })

export interface Keystrokes {
  /** Presses one key in the foreground program. */
  postKeystroke(stroke: string, signal?: AbortSignal): Promise<void>
  simulateReturnKey(): Promise<void>
}

export function createKeystrokes(resolveDarwinHelperBinaryPath: (binaryName: string) => string | null): Keystrokes {
  async function postKeystroke(stroke: string, signal?: AbortSignal): Promise<void> {
    const binaryPath = resolveDarwinHelperBinaryPath(KEYSTROKE_HELPER_BINARY)
    if (binaryPath === null) throw new Error(`${KEYSTROKE_HELPER_BINARY} is missing`)
    await new Promise<void>((resolve, reject) => {
      execFile(binaryPath, [stroke], { signal }, (error, _, stderr) => {
        if (error)
          reject(
            new Error(`Failed to post ${stroke}: ${error.message}`, {
              cause: parseJsonAs(helperErrorSchema, stderr)?.error,
            }),
          )
        else resolve()
      })
    })
  }
  return { postKeystroke, simulateReturnKey: () => postKeystroke('return') }
}

/** Whether the key press failed because the accessibility permission is missing. */
export function isKeystrokeUnauthorized(error: unknown): boolean {
  return error instanceof Error && error.cause === NOT_TRUSTED
}

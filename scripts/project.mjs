import path from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
export const out = path.join(root, 'out')

/** Ends the script with one sentence and no stack trace. */
export function stop(message) {
  console.error(message)
  process.exit(1)
}

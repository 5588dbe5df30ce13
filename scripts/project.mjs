import path from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
/** The build. That of `npm run dev` is another one, since it changes while applications run. */
export const out = process.env.TESSALOOM_BUILD ?? path.join(root, 'out')

/** The code of everything that is built, except the pages. */
export const PROGRAM_FOLDERS = ['main', 'bridge', 'host', 'helpers', 'backend', 'fake-cloud', 'packages/shared']

/** Ends the script with one sentence and no stack trace. */
export function stop(message) {
  console.error(message)
  process.exit(1)
}

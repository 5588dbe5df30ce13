import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { SPOKEN_WORD, TYPED_WORD } from './ledger'
import type { Report } from './report'
import { readToken, type Session, type Surroundings } from './surroundings'

/** What the core logs when nobody has handled an error. */
const UNHANDLED = ['Unhandled promise rejection', 'Uncaught exception']

interface LogSearch {
  readonly session: Session
  readonly surroundings: Surroundings
  readonly report: Report
}

/** Everything that the application tells about itself: its log, what it prints, and its crash reports. */
async function readLogs({ configFolder, backend, output }: Surroundings): Promise<Map<string, string>> {
  const logs = new Map([['the output', output()]])
  // Unsent crash reports are there, too.
  const folder = path.join(configFolder, 'tessaloom/logs')
  for (const name of await readdir(folder)) logs.set(name, await readFile(path.join(folder, name), 'utf8'))
  for (const { n, body } of await backend.calls('/outside/crashes')) logs.set(`crash report ${n}`, JSON.stringify(body))
  return logs
}

/** Searches the logs for what they must not hold. Crash reports are lost when the backend stops, so search before. */
export async function searchLogs(search: LogSearch): Promise<void> {
  const words = [TYPED_WORD, SPOKEN_WORD, await readToken(search.session), ...UNHANDLED]
  for (const [name, text] of await readLogs(search.surroundings)) {
    for (const word of words) {
      const at = text.indexOf(word)
      if (at !== -1) search.report.fail(`${name} says: ${text.slice(Math.max(0, at - 200), at + 100)}`)
    }
  }
}

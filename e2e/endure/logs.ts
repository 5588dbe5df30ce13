import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { SPOKEN_WORD, TYPED_WORD } from './ledger'
import type { Report } from './report'
import { readToken, type Session, type Surroundings } from './surroundings'

const LOG_FILE = /\.(log|unsent-report|dmp)$/
/** What the core logs when nobody has handled an error. */
const UNHANDLED = ['Unhandled promise rejection', 'Uncaught exception']

export interface LogSearch {
  readonly session: Session
  readonly surroundings: Surroundings
  readonly report: Report
}

/** Everything that the application tells about itself: its log, what it prints, and its crash reports. */
async function readLogs({ session, surroundings }: LogSearch): Promise<Map<string, string>> {
  const { configFolder, backend } = surroundings
  const logs = new Map([['the output', session.output()]])
  for (const name of await readdir(configFolder, { recursive: true })) {
    if (LOG_FILE.test(name)) logs.set(path.basename(name), await readFile(path.join(configFolder, name), 'latin1'))
  }
  for (const { n, body } of await backend.calls('/outside/crashes')) logs.set(`crash report ${n}`, JSON.stringify(body))
  return logs
}

/** Searches the logs for what they must not hold. Crash reports are lost when the backend stops, so search before. */
export async function searchLogs(search: LogSearch): Promise<void> {
  const words = [TYPED_WORD, SPOKEN_WORD, await readToken(search.session), ...UNHANDLED]
  for (const [name, text] of await readLogs(search)) {
    for (const word of words) {
      const at = text.indexOf(word)
      if (at !== -1) search.report.fail(`${name} says: ${text.slice(Math.max(0, at - 200), at + 100)}`)
    }
  }
}

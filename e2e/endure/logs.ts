import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { SPOKEN_WORD, TYPED_WORD } from './ledger'
import type { Report } from './report'
import type { Surroundings } from './surroundings'

const LOG_FILE = /\.(log|unsent-report|dmp)$/

interface Search {
  readonly tokens: ReadonlySet<string>
  readonly surroundings: Surroundings
  readonly report: Report
}

/** Reads everything that the application told anybody about itself: its log, its output and its crash reports. */
async function readLogs({ configFolder, outputs, backend }: Surroundings): Promise<Map<string, string>> {
  const logs = new Map(outputs.map((read, index) => [`output of start ${index + 1}`, read()]))
  for (const name of await readdir(configFolder, { recursive: true })) {
    if (LOG_FILE.test(name)) logs.set(name, await readFile(path.join(configFolder, name), 'latin1'))
  }
  for (const { n, body } of await backend.calls('/outside/crashes')) logs.set(`crash report ${n}`, JSON.stringify(body))
  return logs
}

export async function searchLogs({ tokens, surroundings, report }: Search): Promise<void> {
  const logs = await readLogs(surroundings)
  if (![...logs.keys()].some((name) => name.endsWith('.log'))) report.fail('no log', 'the application wrote none')
  const secrets = { 'note text': [TYPED_WORD], 'spoken text': [SPOKEN_WORD], 'access token': [...tokens] }
  for (const [kind, words] of Object.entries(secrets)) {
    for (const [name, text] of logs) {
      const line = text.split('\n').find((candidate) => words.some((word) => candidate.includes(word)))
      if (line !== undefined) report.fail(`${kind} in a log`, `${name}: ${line.slice(0, 200)}`)
    }
  }
}

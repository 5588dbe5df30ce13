import type { ControlLogEntry } from '#shared/backend-api/control'

type Entry = { -readonly [Key in keyof ControlLogEntry]: ControlLogEntry[Key] }

const MAX_ENTRIES = 20_000

export type CallLog = ReturnType<typeof createCallLog>

/** The requests that reached the backend, for tests to inspect. */
export function createCallLog() {
  let entries: Entry[] = []
  let count = 0

  function begin(call: Pick<ControlLogEntry, 'account' | 'method' | 'path'> & Partial<ControlLogEntry>): Entry {
    const entry: Entry = { headers: {}, body: null, status: 0, ...call, n: ++count, at: Date.now() }
    entries.push(entry)
    if (entries.length > MAX_ENTRIES) entries = entries.slice(MAX_ENTRIES / 2)
    return entry
  }

  return {
    begin,
    read: (account: string | undefined, since = 0): readonly ControlLogEntry[] =>
      entries.filter((entry) => entry.n > since && (account === undefined || entry.account === account)),
    clear: (account: string | undefined) => {
      entries = account === undefined ? [] : entries.filter((entry) => entry.account !== account)
    },
  }
}

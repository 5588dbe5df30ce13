import {
  grantOutcome,
  type PermissionGrantOutcome,
  type PermissionVerdict,
  shouldDeepLink,
} from '#shared/permission-domain/grant'
import { isRefusal, type PermissionReading } from '#shared/permission-domain/readings'
import { byPermissionKey, PERMISSION_KEYS, type PermissionKey } from '#shared/permission-domain/registry'
import {
  type PermissionAvailability,
  type PermissionEntry,
  type PermissionSnapshot,
  unreadableSnapshot,
} from '#shared/permission-domain/snapshot'
import { createListeners } from '#shared/state/listeners'

export interface PermissionCenterOptions {
  read(key: PermissionKey): PermissionReading
  readAll(): Promise<Record<PermissionKey, PermissionReading>>
  requestFromOs(key: PermissionKey): Promise<PermissionVerdict>
  /** Opens the permission's pane in the system settings. */
  sendDeepLink(key: PermissionKey): void
  noteGrantOutcome(key: PermissionKey, outcome: PermissionGrantOutcome): void
}

/** Holds the one current snapshot of the permissions. It is renewed only when somebody asks for it. */
export interface PermissionCenter {
  getSnapshot(): PermissionSnapshot
  /** Listeners are notified before the operation that caused the change returns. */
  subscribe(listener: (snapshot: PermissionSnapshot) => void): () => void
  refreshAll(): void
  /** The same for a caller that waits. */
  readSnapshot(): Promise<PermissionSnapshot>
  /** At once. Of a permission that only the native helper can read, it gives what was read last. */
  refresh(key: PermissionKey): PermissionReading
  recheck(key: PermissionKey): Promise<PermissionSnapshot>
  grant(key: PermissionKey): Promise<PermissionSnapshot>
  writeAvailability(key: PermissionKey, availability: PermissionAvailability): void
}

/** The same entry when the change brings nothing new. */
function changeEntry(entry: PermissionEntry, change: Partial<PermissionEntry> = {}): PermissionEntry {
  const { reading, availability } = { ...entry, ...change }
  return reading === entry.reading && availability === entry.availability ? entry : { reading, availability }
}

export function createPermissionCenter(options: PermissionCenterOptions): PermissionCenter {
  const { read, readAll, requestFromOs, sendDeepLink, noteGrantOutcome } = options
  const listeners = createListeners<[PermissionSnapshot]>()
  const running = new Map<PermissionKey, Promise<PermissionSnapshot>>()
  const askedThisRun = new Set<PermissionKey>()
  let snapshot = unreadableSnapshot()

  function patch(changes: Partial<Record<PermissionKey, Partial<PermissionEntry>>>): void {
    const { entries } = snapshot
    const next = byPermissionKey((key) => changeEntry(entries[key], changes[key]))
    if (PERMISSION_KEYS.every((key) => next[key] === entries[key])) return
    snapshot = { entries: next }
    listeners.emit(snapshot)
  }

  async function readSnapshot(): Promise<PermissionSnapshot> {
    const readings = await readAll()
    patch(byPermissionKey((key) => ({ reading: readings[key] })))
    return snapshot
  }

  function refresh(key: PermissionKey): PermissionReading {
    const reading = read(key)
    patch({ [key]: { reading } })
    return reading
  }

  async function ask(key: PermissionKey): Promise<PermissionGrantOutcome> {
    const { reading: before, availability } = (await readSnapshot()).entries[key]
    if (before === 'granted' && availability !== 'unavailable') return 'already-granted'

    const isFirstAsk = !askedThisRun.has(key)
    askedThisRun.add(key)
    const verdict = await requestFromOs(key)
    if (verdict.kind === 'deferred') {
      return isFirstAsk && !isRefusal(before) ? 'awaiting-system-answer' : 'fell-through-to-deep-link'
    }
    const { reading } = (await readSnapshot()).entries[key]
    return grantOutcome(before, verdict.granted ? 'granted' : reading)
  }

  async function grant(key: PermissionKey): Promise<PermissionSnapshot> {
    const outcome = await ask(key)
    if (shouldDeepLink(outcome)) sendDeepLink(key)
    noteGrantOutcome(key, outcome)
    return snapshot
  }

  async function recheck(key: PermissionKey): Promise<PermissionSnapshot> {
    const previous = snapshot.entries[key].reading
    const { reading, availability } = (await readSnapshot()).entries[key]
    // The request makes the application verify a grant that the system reports.
    if (reading === 'granted' && previous === 'granted' && availability === 'unchecked') await requestFromOs(key)
    return snapshot
  }

  /** Joins the flow that already runs for the key, so that nobody is asked twice at once. */
  function runOnce(
    key: PermissionKey,
    flow: (key: PermissionKey) => Promise<PermissionSnapshot>,
  ): Promise<PermissionSnapshot> {
    const current = running.get(key)
    if (current !== undefined) return current
    const started = flow(key).finally(() => running.delete(key))
    running.set(key, started)
    return started
  }

  return {
    getSnapshot: () => snapshot,
    subscribe: listeners.add,
    refreshAll: () => void readSnapshot(),
    readSnapshot,
    refresh,
    recheck: (key) => runOnce(key, recheck),
    grant: (key) => runOnce(key, grant),
    writeAvailability(key, availability) {
      if (availability === 'available') askedThisRun.delete(key)
      patch({ [key]: { availability } })
    },
  }
}

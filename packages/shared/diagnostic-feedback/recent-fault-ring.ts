/*
 * Keeps a short list of the latest faults for a report. An incoming fault is turned into a frozen
 * entry with scrubbed and shortened texts, and the oldest entry leaves when the ring is full. The
 * caller gets a handle that can later swap the event id, as long as its entry is still held.
 */
import { normalizeEventId, parseEventId } from './event-id'
import { scrubString } from './scrub-string'
import { sliceUtf8Prefix } from './utf8-text'

export const DEFAULT_FAULT_RING_CAPACITY = 20
const MAX_NAME_BYTES = 120
const MAX_WORD_BYTES = 64

export type FaultLevel = 'error' | 'warning'

export interface RecentFaultEntry {
  readonly atMs: number
  readonly atIso: string
  readonly process: 'main' | 'renderer'
  readonly category: string
  readonly level: FaultLevel
  readonly eventId: string
  readonly errorName: string
  readonly scope?: string
  readonly traceId?: string
}

interface FaultInput {
  readonly process: RecentFaultEntry['process']
  readonly atMs?: number
  readonly category?: string
  readonly scope?: string
  readonly level?: FaultLevel
  readonly eventId?: string
  readonly traceId?: string
  readonly errorName?: string
  /** What was thrown; it names the fault unless `errorName` does. */
  readonly cause?: unknown
}

export interface RecordedFault {
  readonly entry: RecentFaultEntry
  /** Takes over the id that the service gave the event, while the entry is still in the ring. */
  updateEventId(id: string | undefined): void
}

export interface RecentFaultRing {
  record(fault: FaultInput): RecordedFault
  /** Oldest first. */
  getEntries(): RecentFaultEntry[]
  clear(): void
}

/**
 * Scrubbing comes before the cut, since half of a path or a name might no longer match the pattern
 * that hides it. A missing text gives an empty one, which the callers replace or leave out.
 */
function cleanText(text: string | undefined, maxBytes: number): string {
  return sliceUtf8Prefix(scrubString(text?.trim() ?? ''), maxBytes)
}

/** The name of whatever was thrown, fit for a report. */
export function resolveDiagnosticErrorName(cause: unknown): string {
  // Not only real errors count: any object with a text as its `name` will do. A thrown string or
  // null ends up as "Error".
  const name = typeof cause === 'object' && cause !== null && 'name' in cause ? cause.name : undefined
  return (typeof name === 'string' && cleanText(name, MAX_NAME_BYTES)) || 'Error'
}

function buildEntry(fault: FaultInput): RecentFaultEntry {
  const atMs = Number.isFinite(fault.atMs) ? (fault.atMs as number) : Date.now()
  const scope = cleanText(fault.scope, MAX_NAME_BYTES)
  const traceId = cleanText(fault.traceId, MAX_WORD_BYTES)
  // Frozen because `getEntries` hands out these very objects. A blank scope or trace id leaves its
  // key out altogether.
  return Object.freeze({
    atMs,
    atIso: new Date(atMs).toISOString(),
    process: fault.process,
    category: cleanText(fault.category, MAX_WORD_BYTES) || 'unknown',
    level: fault.level === 'warning' ? 'warning' : 'error',
    eventId: normalizeEventId(fault.eventId),
    errorName: cleanText(fault.errorName, MAX_NAME_BYTES) || resolveDiagnosticErrorName(fault.cause),
    ...(scope !== '' && { scope }),
    ...(traceId !== '' && { traceId }),
  })
}

/** Remembers the newest faults of a process, without anything private. */
export function createRecentFaultRing(capacity = DEFAULT_FAULT_RING_CAPACITY): RecentFaultRing {
  // At least one entry is kept: a capacity of 0 gives 1, and 2.9 gives 2.
  const size = Math.max(1, Math.floor(capacity))
  const entries: RecentFaultEntry[] = []

  return {
    record(fault) {
      let entry = buildEntry(fault)
      if (entries.length >= size) entries.shift()
      entries.push(entry)
      return {
        // A getter, because an update of the id puts a new object in the place of `entry`.
        get entry() {
          return entry
        },
        updateEventId(id) {
          const eventId = parseEventId(id)
          // Looked up on each call, since every fault that drops out moves the others forward.
          // After the entry has left or the ring was cleared, the result is -1 and the update is
          // ignored.
          const index = entries.indexOf(entry)
          if (eventId === null || index === -1) return
          // The entry is replaced, not changed, so lists given out earlier keep the old id. The
          // variable and the slot must hold the same object, or the next update would not find it.
          entry = Object.freeze({ ...entry, eventId })
          entries[index] = entry
        },
      }
    },
    // The copy lets a caller sort or empty the list without touching the ring.
    getEntries: () => [...entries],
    clear: () => entries.splice(0),
  }
}

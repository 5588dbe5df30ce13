import type { AccountData } from '../account/account-data'
import { copyOf, isSame, restored } from './stored-value'

/**
 * One row of the database. Each entry of a map and each item of a list is a record of its own; any other field is one
 * record.
 */
export interface StoredRecord {
  readonly id: number
  readonly account: string
  /** The field of the account's data. */
  readonly field: string
  /** In a map. */
  readonly key: string | null
  /** In a list: the records are in the order of these numbers. */
  readonly place: number | null
  readonly value: unknown
}

/** What the database holds of one record. */
interface Saved {
  readonly id: number
  readonly place: number | null
  /** The object that is in use. */
  readonly live: unknown
  /** What it was like when it was saved. */
  readonly copy: unknown
}

/** The parts of the accounts that somebody has looked at, and may have changed: fields, or single keys of a map. */
export type Touched = Map<AccountRecords, Map<string, Set<string> | 'all'>>

export interface RecordChanges {
  readonly put: StoredRecord[]
  readonly removed: number[]
  /** To be called when the database has them. */
  accept(): void
  /** Makes the data what the database holds. */
  undo(): void
}

interface AccountRecordsOptions {
  readonly account: string
  /** The data of a new account. It tells which fields are maps and lists. */
  readonly defaults: AccountData
  readonly stored: readonly StoredRecord[]
  nextId(): number
  /** All changes that are being made at the moment. */
  readonly changes: ReadonlySet<Touched>
}

type Fields = Record<string, unknown>
type Kind = 'map' | 'list' | 'value'

/** Below this distance, a list is numbered anew. */
const MIN_DISTANCE = 1e-6

export type AccountRecords = ReturnType<typeof createAccountRecords>

/** The data of one account as the areas read and change it, and the records in which it is stored. */
export function createAccountRecords({ account, defaults, stored, nextId, changes }: AccountRecordsOptions) {
  const fields: Fields = { ...defaults }
  const kinds = new Map(Object.entries(defaults).map(([field, value]) => [field, kindOf(value)]))
  const savedMaps = new Map<string, Map<string, Saved>>()
  const savedLists = new Map<string, Saved[]>()
  /** Of another version of the application, which has such a field. They stay as they are. */
  const unknown: StoredRecord[] = []
  const watchedMaps = new Map<string, { map: unknown; watched: unknown }>()

  const kindOfField = (field: string) => kinds.get(field) ?? 'value'
  const savedMapOf = (field: string) => {
    const known = savedMaps.get(field) ?? new Map<string, Saved>()
    savedMaps.set(field, known)
    return known
  }

  const savedListOf = (field: string) => {
    const known = savedLists.get(field) ?? []
    savedLists.set(field, known)
    return known
  }

  for (const record of stored) {
    const { id, field, key, place, value } = record
    const kind = kindOfField(field)
    if (kind !== shapeOf(record)) {
      unknown.push(record)
      continue
    }
    const saved = { id, place, live: value, copy: copyOf(value) }
    if (kind === 'list') savedListOf(field).push(saved)
    else savedMapOf(field).set(key ?? '', saved)
    if (kind === 'value') fields[field] = value
    else if (key !== null) (fields[field] as Fields)[key] = value
  }
  for (const [field, items] of savedLists) {
    items.sort((a, b) => (a.place ?? 0) - (b.place ?? 0))
    fields[field] = items.map(({ live }) => live)
  }

  function touch(field: string, key?: string): void {
    for (const touched of changes) {
      const ofAccount = touched.get(records) ?? new Map<string, Set<string> | 'all'>()
      touched.set(records, ofAccount)
      const keys = ofAccount.get(field) ?? new Set<string>()
      ofAccount.set(field, key === undefined ? 'all' : keys)
      if (key !== undefined && keys !== 'all') keys.add(key)
    }
  }

  /** Notes which entries are read or set. */
  function watchMap(field: string, map: Fields): Fields {
    return new Proxy(map, {
      get(target, key) {
        if (typeof key === 'string') touch(field, key)
        return Reflect.get(target, key)
      },
      set(target, key, value) {
        if (typeof key === 'string') touch(field, key)
        return Reflect.set(target, key, value)
      },
      deleteProperty(target, key) {
        if (typeof key === 'string') touch(field, key)
        return Reflect.deleteProperty(target, key)
      },
    })
  }

  const data = new Proxy(fields, {
    get(target, field) {
      const value = Reflect.get(target, field)
      if (typeof field !== 'string') return value
      if (kindOfField(field) !== 'map') {
        touch(field)
        return value
      }
      const known = watchedMaps.get(field)
      if (known?.map === value) return known?.watched
      const watched = watchMap(field, value as Fields)
      watchedMaps.set(field, { map: value, watched })
      return watched
    },
    set(target, field, value) {
      if (typeof field === 'string') touch(field)
      return Reflect.set(target, field, value)
    },
  })

  function compareEntry(field: string, key: string, found: RecordChanges, steps: Steps): void {
    const isValue = kindOfField(field) === 'value'
    const owner = isValue ? fields : (fields[field] as Fields)
    const name = isValue ? field : key
    const live = owner[name]
    const saved = savedMapOf(field)
    const known = saved.get(key)
    if (isSame(live, known?.copy)) return

    if (live === undefined) {
      if (known !== undefined) found.removed.push(known.id)
      steps.accept.push(() => saved.delete(key))
    } else {
      const id = known?.id ?? nextId()
      found.put.push({ id, account, field, key: isValue ? null : key, place: null, value: live })
      const copy = copyOf(live)
      steps.accept.push(() => saved.set(key, { id, place: null, live, copy }))
    }
    steps.undo.push(() => {
      if (known === undefined) delete owner[name]
      else owner[name] = restored(live ?? known.live, known.copy)
    })
  }

  function compareList(field: string, found: RecordChanges, steps: Steps): void {
    const items = (fields[field] as unknown[] | undefined) ?? []
    const saved = savedLists.get(field) ?? []
    const places = placesOf(items, saved)
    const byItem = new Map(saved.map((item) => [item.live, item]))
    const kept = new Set<number>()
    const next = items.map((live, index): Saved => {
      const place = places[index] ?? 0
      // The same text can be in a list twice, so the neighbours come first.
      const candidates = [saved[index], saved[index + saved.length - items.length], byItem.get(live)]
      const former = candidates.find((each) => each !== undefined && each.live === live && !kept.has(each.id))
      if (former !== undefined) kept.add(former.id)
      if (former?.place === place && isSame(live, former.copy)) return former
      const id = former?.id ?? nextId()
      found.put.push({ id, account, field, key: null, place, value: live })
      return { id, place, live, copy: copyOf(live) }
    })
    const removed = saved.filter(({ id }) => !kept.has(id))
    for (const { id } of removed) found.removed.push(id)
    if (removed.length === 0 && next.every((item, index) => item === saved[index])) return
    steps.accept.push(() => savedLists.set(field, next))
    steps.undo.push(() => {
      fields[field] = saved.map(({ live, copy }) => restored(live, copy))
    })
  }

  /** Finds what differs from the database, in the given fields or in all. */
  function compare(touched?: ReadonlyMap<string, ReadonlySet<string> | 'all'>): RecordChanges {
    const steps: Steps = { accept: [], undo: [] }
    const run = (list: readonly (() => void)[]) => () => {
      for (const step of list) step()
    }
    const found: RecordChanges = { put: [], removed: [], accept: run(steps.accept), undo: run(steps.undo) }
    const looked = touched ?? new Map(Object.keys(fields).map((field) => [field, 'all' as const]))
    for (const [field, keys] of looked) {
      const kind = kindOfField(field)
      if (kind === 'list') compareList(field, found, steps)
      else if (kind === 'value') compareEntry(field, '', found, steps)
      else for (const key of keys === 'all' ? allKeys(field) : keys) compareEntry(field, key, found, steps)
    }
    return found
  }

  function allKeys(field: string): Set<string> {
    return new Set([...savedMapOf(field).keys(), ...Object.keys(fields[field] as Fields)])
  }

  /** What has been saved. */
  function list(): StoredRecord[] {
    const inMaps = [...savedMaps].flatMap(([field, entries]) =>
      [...entries].map(([key, { id, copy }]) => {
        return { id, account, field, key: kindOfField(field) === 'map' ? key : null, place: null, value: copy }
      }),
    )
    const inLists = [...savedLists].flatMap(([field, items]) =>
      items.map(({ id, place, copy }) => ({ id, account, field, key: null, place, value: copy })),
    )
    return [...unknown, ...inMaps, ...inLists]
  }

  const records = { list, data: data as unknown as AccountData, unknown, compare }
  return records
}

interface Steps {
  readonly accept: (() => void)[]
  readonly undo: (() => void)[]
}

function kindOf(value: unknown): Kind {
  if (Array.isArray(value)) return 'list'
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === null ? 'map' : 'value'
}

function shapeOf({ key, place }: StoredRecord): Kind {
  if (place !== null) return 'list'
  return key === null ? 'value' : 'map'
}

/** Items at the start and at the end keep their numbers; those between get new ones that lie between theirs. */
function placesOf(items: readonly unknown[], saved: readonly Saved[]): readonly number[] {
  const most = Math.min(items.length, saved.length)
  let before = 0
  while (before < most && items[before] === saved[before]?.live) before += 1
  let after = 0
  while (after < most - before && items.at(-1 - after) === saved.at(-1 - after)?.live) after += 1

  const count = items.length - before - after
  const head = saved.slice(0, before).map(({ place }) => place ?? 0)
  const tail = saved.slice(saved.length - after).map(({ place }) => place ?? 0)
  const last = head.at(-1)
  const next = tail[0]
  const distance = last === undefined || next === undefined ? 1 : (next - last) / (count + 1)
  if (distance < MIN_DISTANCE) return items.map((_, index) => index)
  const start = last ?? (next ?? count + 1) - count - 1
  return [...head, ...Array.from({ length: count }, (_, index) => start + distance * (index + 1)), ...tail]
}

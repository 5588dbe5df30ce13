import { useCallback, useRef, useSyncExternalStore } from 'react'
import type { ExternalStore, ReadableStore } from './external-store'

/** The store's value; the calling component re-renders when it changes. */
export function useStore<Value>(store: ExternalStore<Value>): Value {
  return useSyncExternalStore(store.subscribe, store.get, store.get)
}

interface Reading<Snapshot, Selected> {
  snapshot: Snapshot | undefined
  select: (snapshot: Snapshot | undefined) => Selected
  value: Selected
}

/** Part of a store's snapshot. The value keeps its identity for as long as `isEqual` holds. */
export function useStoreSelector<Snapshot, Selected>(
  store: ReadableStore<Snapshot>,
  select: (snapshot: Snapshot) => Selected,
  isEqual?: (last: Selected, next: Selected) => boolean,
): Selected
export function useStoreSelector<Snapshot, Selected>(
  store: ReadableStore<Snapshot> | null | undefined,
  select: (snapshot: Snapshot | undefined) => Selected,
  isEqual?: (last: Selected, next: Selected) => boolean,
): Selected
export function useStoreSelector<Snapshot, Selected>(
  store: ReadableStore<Snapshot> | null | undefined,
  select: (snapshot: never) => Selected,
  isEqual: (last: Selected, next: Selected) => boolean = Object.is,
): Selected {
  const selectAny = select as Reading<Snapshot, Selected>['select']
  const lastReading = useRef<Reading<Snapshot, Selected> | null>(null)

  function read(): Selected {
    const snapshot = store?.getSnapshot()
    const last = lastReading.current
    if (last !== null && last.snapshot === snapshot && last.select === selectAny) return last.value
    const selected = selectAny(snapshot)
    const value = last !== null && isEqual(last.value, selected) ? last.value : selected
    lastReading.current = { snapshot, select: selectAny, value }
    return value
  }

  const subscribe = useCallback((listener: () => void) => store?.subscribe(listener) ?? (() => {}), [store])
  return useSyncExternalStore(subscribe, read, read)
}

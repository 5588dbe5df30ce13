/** Ends a subscription, a timer or any other claim. */
export type Off = () => void

export interface Disposables {
  /** Takes over a release; after `dispose` it runs at once. */
  add(release: Off): void
  /** Releases everything, the newest first. A second call does nothing. */
  dispose(): void
}

/** Owns what was opened, listened to or armed. One release that fails does not keep the others from running. */
export function createDisposables(...releases: Off[]): Disposables {
  const owned = [...releases]
  let isDisposed = false

  function dispose(): void {
    isDisposed = true
    const failures: unknown[] = []
    for (let release = owned.pop(); release !== undefined; release = owned.pop()) {
      try {
        release()
      } catch (error) {
        failures.push(error)
      }
    }
    if (failures.length === 1) throw failures[0]
    if (failures.length > 1) throw new AggregateError(failures, 'Several releases failed')
  }

  return {
    add(release) {
      if (isDisposed) release()
      else owned.push(release)
    },
    dispose,
  }
}

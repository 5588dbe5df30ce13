/*
 * Keeps the playback state as one snapshot in an external store. An update first swaps an equal
 * list of ranges for the one already held, and only then can the store compare snapshots field by
 * field by identity.
 */
import { createExternalStore } from '#renderer/foundation/browser/external-store'

/** Start and end in seconds. */
export type BufferedRange = readonly [number, number]

export interface PlaybackClockSnapshot {
  readonly currentTime: number
  readonly isPlaying: boolean
  readonly playbackRate: number
  readonly isBuffering: boolean
  readonly bufferedRanges: readonly BufferedRange[]
}

export type PlaybackClock = ReturnType<typeof createPlaybackClock>

const INITIAL: PlaybackClockSnapshot = {
  currentTime: 0,
  isPlaying: false,
  playbackRate: 1,
  isBuffering: false,
  bufferedRanges: [],
}

function areRangesEqual(one: readonly BufferedRange[], other: readonly BufferedRange[]): boolean {
  return (
    one.length === other.length &&
    one.every(([start, end], index) => start === other[index]?.[0] && end === other[index][1])
  )
}

function areSnapshotsEqual(one: PlaybackClockSnapshot, other: PlaybackClockSnapshot): boolean {
  // A field added to the snapshot must be listed here too, or a change to it alone counts as no
  // change.
  const fields = ['currentTime', 'isPlaying', 'playbackRate', 'isBuffering', 'bufferedRanges'] as const
  return fields.every((field) => one[field] === other[field])
}

/** Holds the position outside React, so that only its subscribers re-render while the audio plays. */
export function createPlaybackClock() {
  const store = createExternalStore(INITIAL, areSnapshotsEqual)
  return {
    getSnapshot: store.get,
    subscribe: store.subscribe,
    // Takes a whole snapshot, so a caller that changes one field spreads the current one first.
    update(next: PlaybackClockSnapshot): void {
      const held = store.get().bufferedRanges
      // A newly read [[0, 9]] would otherwise differ from the held [[0, 9]] on every tick.
      store.set(areRangesEqual(held, next.bufferedRanges) ? { ...next, bufferedRanges: held } : next)
    },
  }
}

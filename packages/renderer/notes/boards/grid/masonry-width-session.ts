import { type MasonryLaneOptions, masonryLaneSpec, stepTrackedMasonryWidth, type TrackedWidth } from './masonry-lanes'

/** `tracking` while a column edge is dragged, `frozen` while a column animates. */
export type MasonryWidthMode = 'free' | 'tracking' | 'frozen'

export type SettleKind = 'width-tween' | 'toggle'

export interface MasonryWidth {
  /** 0 until the container has been measured. */
  readonly width: number
  /** Set while cells animate to their new places. */
  readonly settleKind: SettleKind | null
}

const SETTLE_MS: Record<SettleKind, number> = { 'width-tween': 280, toggle: 320 }

const isUsable = (width: number) => Number.isFinite(width) && width > 0

interface MasonryWidthSessionOptions {
  readonly lanes: MasonryLaneOptions
  /** A change that is not urgent must not hold up the drag or animation that caused it. */
  readonly publish: (width: MasonryWidth, isUrgent: boolean) => void
}

/** Decides which width the grid is laid out for, and when. */
export function createMasonryWidthSession({ lanes, publish }: MasonryWidthSessionOptions) {
  let mode: MasonryWidthMode = 'free'
  let committedWidth = 0
  let observedWidth = 0
  let tracked: TrackedWidth | null = null
  let settleTimer: ReturnType<typeof setTimeout> | undefined

  function commit(width: number, settleKind: SettleKind | null, isUrgent: boolean): void {
    clearTimeout(settleTimer)
    committedWidth = width
    publish({ width, settleKind }, isUrgent)
    if (settleKind === null) return
    settleTimer = setTimeout(() => publish({ width, settleKind: null }, false), SETTLE_MS[settleKind])
  }

  return {
    observe(width: number): void {
      if (!isUsable(width)) return
      observedWidth = width
      if (width === committedWidth) return
      // A grid that opens in the middle of an animation must not stay blank.
      if (mode === 'free' || committedWidth === 0) {
        commit(width, null, true)
      } else if (mode === 'tracking') {
        const step = stepTrackedMasonryWidth(tracked ?? { committedWidth, laneChangeWidth: null }, width, lanes)
        tracked = step.nextState
        if (step.nextWidth !== null) commit(step.nextWidth, null, true)
      }
    },

    setMode(next: MasonryWidthMode): void {
      const isReleased = mode !== 'free' && next === 'free'
      mode = next
      tracked = null
      if (!isReleased || !isUsable(observedWidth) || observedWidth === committedWidth) return
      // Cards that change lanes would fly across each other.
      const keepsLanes =
        masonryLaneSpec(observedWidth, lanes).laneCount === masonryLaneSpec(committedWidth, lanes).laneCount
      commit(observedWidth, keepsLanes ? 'width-tween' : null, false)
    },

    /** Jumps to the width that the container will have once the navigation has gone from one width to the other. */
    toggle({ from, to }: { from: number; to: number }): void {
      const predicted = observedWidth + from - to
      if (isUsable(observedWidth) && isUsable(predicted) && predicted !== committedWidth)
        commit(predicted, 'toggle', false)
    },

    dispose: () => clearTimeout(settleTimer),
  }
}

export interface MasonryLaneOptions {
  readonly maxColumnWidth: number
  readonly gutter: number
}

export const MASONRY_LANES: MasonryLaneOptions = { maxColumnWidth: 300, gutter: 16 }

export interface TrackedWidth {
  readonly committedWidth: number
  /** The width at which the lane count last changed, while the pointer is still near it. */
  readonly laneChangeWidth: number | null
}

const LANE_HYSTERESIS_PX = 12
const WIDTH_THRESHOLD_PX = 8

/** The fewest lanes that fill the width without one being wider than the limit. */
export function masonryLaneSpec(width: number, { maxColumnWidth, gutter }: MasonryLaneOptions) {
  const laneCount = Math.max(1, Math.ceil((width + gutter) / (maxColumnWidth + gutter)))
  return { laneCount, laneWidth: Math.floor((width - gutter * (laneCount - 1)) / laneCount) }
}

/** Decides whether a width seen during a drag is worth a new layout, and keeps the lane count from flapping. */
export function stepTrackedMasonryWidth(
  state: TrackedWidth,
  width: number,
  lanes: MasonryLaneOptions,
): { nextWidth: number | null; nextState: TrackedWidth } {
  const { committedWidth, laneChangeWidth } = state
  const isNearChange = laneChangeWidth !== null && Math.abs(width - laneChangeWidth) < LANE_HYSTERESIS_PX
  const changesLanes = masonryLaneSpec(width, lanes).laneCount !== masonryLaneSpec(committedWidth, lanes).laneCount
  const isIgnored = changesLanes ? isNearChange : Math.abs(width - committedWidth) < WIDTH_THRESHOLD_PX
  if (isIgnored) return { nextWidth: null, nextState: state }
  const remembered = isNearChange ? laneChangeWidth : null
  return { nextWidth: width, nextState: { committedWidth: width, laneChangeWidth: changesLanes ? width : remembered } }
}

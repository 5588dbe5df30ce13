import type { CaptionSegment } from '../engine/captions/caption-segments'

export interface CaptionRevealTuning {
  readonly baseUnitsPerSec: number
  readonly maxUnitsPerSec: number
  /** A backlog that cannot be typed out in this time shows at once. */
  readonly maxLagMs: number
  /** A Chinese, Japanese, Korean or Thai character costs one unit. */
  readonly latinWordCost: number
}

export const DEFAULT_REVEAL_TUNING: CaptionRevealTuning = {
  baseUnitsPerSec: 8,
  maxUnitsPerSec: 80,
  maxLagMs: 1200,
  latinWordCost: 2,
}

/** The time of a cluster that was shown without pacing. */
export const NO_TIME = Number.NEGATIVE_INFINITY
const LONGEST_STEP_MS = 100

const UNSPACED = String.raw`\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}\p{sc=Thai}`
const CLUSTER = new RegExp(String.raw`\s*(?:[${UNSPACED}]\p{M}*|[^\s${UNSPACED}]+)`, 'gu')
const UNSPACED_CHARACTER = new RegExp(`[${UNSPACED}]`, 'u')

export interface SegmentReveal {
  readonly segment: CaptionSegment
  /** Words, or single characters in scripts without spaces. Each carries the space before it. */
  readonly all: readonly string[]
  readonly revealed: number
  /** How many leading clusters the last revision left unchanged. */
  readonly stable: number
  /** When each revealed cluster came up. A missing entry is `NO_TIME`. */
  readonly at: readonly number[]
  readonly translatedAtMs: number
}

export interface CaptionRevealState {
  /** In list order. */
  readonly entries: readonly SegmentReveal[]
  readonly lastMs: number | null
  readonly credit: number
  readonly pending: number
}

export const EMPTY_REVEAL: CaptionRevealState = { entries: [], lastMs: null, credit: 0, pending: 0 }

function updateCaptionSegmentReveal(
  last: SegmentReveal | undefined,
  segment: CaptionSegment,
  { nowMs, isFirstStep }: { nowMs: number; isFirstStep: boolean },
): SegmentReveal {
  if (last?.segment === segment) return last
  const all: readonly string[] = segment.text.match(CLUSTER) ?? []
  const isFinal = segment.state === 'final'
  if (last === undefined) {
    const revealed = isFirstStep ? all.length : 0
    return { segment, all, revealed, stable: isFinal ? revealed : 0, at: [], translatedAtMs: NO_TIME }
  }
  const revealed = Math.min(last.revealed, all.length)
  const firstChange = all.findIndex((cluster, index) => cluster !== last.all[index])
  const stable = isFinal || firstChange === -1 ? revealed : Math.min(firstChange, revealed)
  const isNewTranslation = last.segment.translateText === null && segment.translateText !== null
  const translatedAtMs = isNewTranslation ? nowMs : last.translatedAtMs
  return { segment, all, revealed, stable, at: last.at.slice(0, revealed), translatedAtMs }
}

function matchEntries(state: CaptionRevealState, segments: readonly CaptionSegment[], nowMs: number) {
  const step = { nowMs, isFirstStep: state.lastMs === null }
  // Nearly every segment is where it was, so only the others are looked up.
  const moved = state.entries.filter(({ segment }, index) => segment !== segments[index])
  const byId = new Map(moved.map((entry) => [entry.segment.segmentId, entry]))
  if (moved.length === 0 && segments.length === state.entries.length) return state.entries
  return segments.map((segment, index) => {
    const entry = state.entries[index]
    return updateCaptionSegmentReveal(entry?.segment === segment ? entry : byId.get(segment.segmentId), segment, step)
  })
}

/** One step of the pacing. Returns the same state when nothing has changed. */
export function advanceCaptionReveal(
  state: CaptionRevealState,
  { segments, nowMs, tuning }: { segments: readonly CaptionSegment[]; nowMs: number; tuning: CaptionRevealTuning },
): CaptionRevealState {
  const costOf = (cluster: string) => (UNSPACED_CHARACTER.test(cluster) ? 1 : tuning.latinWordCost)
  const matched = matchEntries(state, segments, nowMs)
  const hidden = matched.filter(({ all, revealed }) => revealed < all.length)
  if (hidden.length === 0) {
    const isSame = matched === state.entries && state.lastMs !== null
    return isSame ? state : { entries: matched, lastMs: nowMs, credit: 0, pending: 0 }
  }

  const clusters = hidden.flatMap(({ all, revealed }) => all.slice(revealed))
  const backlog = clusters.reduce((sum, cluster) => sum + costOf(cluster), 0)
  const neededRate = backlog / (tuning.maxLagMs / 1000)
  const isOverflow = neededRate > tuning.maxUnitsPerSec
  const elapsedMs = Math.min(LONGEST_STEP_MS, Math.max(0, nowMs - (state.lastMs ?? nowMs)))
  let credit = isOverflow ? Infinity : state.credit + (Math.max(tuning.baseUnitsPerSec, neededRate) * elapsedMs) / 1000
  let count = 0
  for (const cluster of clusters) {
    if (credit < costOf(cluster)) break
    credit -= costOf(cluster)
    count += 1
  }

  const entries = count === 0 ? matched : revealClusters(matched, count, isOverflow ? NO_TIME : nowMs)
  const carried = isOverflow ? 0 : Math.min(credit, Math.max(1, tuning.latinWordCost))
  return { entries, lastMs: nowMs, credit: carried, pending: clusters.length - count }
}

function revealClusters(entries: readonly SegmentReveal[], count: number, stampMs: number): SegmentReveal[] {
  let left = count
  return entries.map((entry) => {
    const revealed = Math.min(entry.all.length, entry.revealed + left)
    if (revealed === entry.revealed) return entry
    left -= revealed - entry.revealed
    const stampOf = (_: unknown, index: number) => (index < entry.revealed ? (entry.at[index] ?? NO_TIME) : stampMs)
    const stable = entry.segment.state === 'final' ? revealed : entry.stable
    return {
      ...entry,
      revealed,
      stable,
      at: stampMs === NO_TIME ? entry.at : Array.from({ length: revealed }, stampOf),
    }
  })
}

import type { RingLinkQuality } from '#shared/ring-domain/ring-snapshot'

const RING_LINK_QUALITY_SAMPLE_WINDOW = 15
const RING_LINK_SLOW_REPLY_MS = 1500
const RING_LINK_GAP_WINDOW_MS = 5 * 60_000
const MIN_SAMPLES_FOR_INITIAL_GRADE = 3

export interface RingKeepAliveSample {
  readonly ok: boolean
  readonly latencyMs: number
}

export interface RingLinkQualityWindow {
  readonly samples: readonly RingKeepAliveSample[]
  readonly audioGapAtMs: readonly number[]
}

export interface GradedWindow {
  readonly qualityWindow: RingLinkQualityWindow
  /** Null until enough is known. */
  readonly linkQuality: RingLinkQuality | null
}

export const EMPTY_RING_LINK_QUALITY_WINDOW: RingLinkQualityWindow = { samples: [], audioGapAtMs: [] }

function gradeRingLinkQuality({ samples, audioGapAtMs }: RingLinkQualityWindow): RingLinkQuality | null {
  const failures = samples.filter((sample) => !sample.ok).length
  const slowReplies = samples.filter((sample) => sample.ok && sample.latencyMs > RING_LINK_SLOW_REPLY_MS).length
  const gaps = audioGapAtMs.length
  if (failures >= 2 || gaps >= 2) return 'weak'
  if (samples.length < MIN_SAMPLES_FOR_INITIAL_GRADE && gaps === 0) return null
  return failures === 1 || slowReplies >= 2 || gaps === 1 ? 'fair' : 'good'
}

function pruneAndGrade({ samples, audioGapAtMs }: RingLinkQualityWindow, nowMs: number): GradedWindow {
  const qualityWindow = {
    samples: samples.slice(-RING_LINK_QUALITY_SAMPLE_WINDOW),
    audioGapAtMs: audioGapAtMs.filter((atMs) => nowMs - atMs <= RING_LINK_GAP_WINDOW_MS),
  }
  return { qualityWindow, linkQuality: gradeRingLinkQuality(qualityWindow) }
}

export function appendKeepAliveSample(
  window: RingLinkQualityWindow,
  sample: RingKeepAliveSample,
  nowMs: number,
): GradedWindow {
  return pruneAndGrade({ ...window, samples: [...window.samples, sample] }, nowMs)
}

export function appendAudioDiscontinuityGap(window: RingLinkQualityWindow, nowMs: number): GradedWindow {
  return pruneAndGrade({ ...window, audioGapAtMs: [...window.audioGapAtMs, nowMs] }, nowMs)
}

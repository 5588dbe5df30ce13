import { RING_AUDIO_SAMPLE_RATE } from '#shared/ring-domain/ring-events'

export const RING_AUDIO_DISCONTINUITY_NOTE = 'audio-discontinuity'

const RING_AUDIO_DUMP_GAP_TOLERANCE_MS = 120

export type DumpStream = 'received' | 'forwarded'

/** Times count from the take's first event. */
export interface DumpedTake {
  readonly takeId: string
  readonly frames: { readonly stream: DumpStream; readonly atMs: number; readonly samples: number }[]
  readonly notes: { readonly atMs: number; readonly event: string; readonly detail?: object }[]
}

const toMs = (samples: number) => (samples * 1000) / RING_AUDIO_SAMPLE_RATE
const toTenths = (ms: number) => Math.round(ms * 10) / 10

function summarizeStream({ frames }: DumpedTake, stream: DumpStream) {
  const own = frames.filter((frame) => frame.stream === stream)
  const samples = own.reduce((sum, frame) => sum + frame.samples, 0)
  return { frames: own.length, samples, audioMs: toTenths(toMs(samples)) }
}

/** Frames carry their time of arrival, so a late packet shows as a gap just as a lost one does. */
export function summarizeRingAudioTake(take: DumpedTake) {
  const { takeId, notes } = take
  const spans = take.frames
    .filter(({ stream }) => stream === 'received')
    .map(({ atMs, samples }) => ({ startMs: atMs, endMs: atMs + toMs(samples) }))
  const gaps = spans.flatMap(({ endMs }, afterFrame) => {
    const missingMs = (spans[afterFrame + 1]?.startMs ?? endMs) - endMs
    return missingMs > RING_AUDIO_DUMP_GAP_TOLERANCE_MS
      ? { afterFrame, atMs: toTenths(endMs), missingMs: toTenths(missingMs) }
      : []
  })
  const received = summarizeStream(take, 'received')
  const wallClockMs = (spans.at(-1)?.endMs ?? 0) - (spans[0]?.startMs ?? 0)
  const missingMs = Math.max(0, toTenths(wallClockMs - received.audioMs))
  const discontinuities = notes.filter(({ event }) => event === RING_AUDIO_DISCONTINUITY_NOTE)
  return {
    takeId,
    received,
    forwarded: summarizeStream(take, 'forwarded'),
    wallClockMs: toTenths(wallClockMs),
    missingMs,
    gaps,
    discontinuities,
    lossSuspected: discontinuities.length > 0 || missingMs > RING_AUDIO_DUMP_GAP_TOLERANCE_MS,
    notes,
  }
}

import { z } from 'zod'
import type { RecordingCaptions } from '#shared/recording-domain/recording-manifest'

const textOrNull = z.string().nullable().catch(null)

const segmentSchema = z.object({
  segmentId: z.string(),
  revision: z.number().catch(0),
  /** Anything but "final" may still change. */
  state: z.string().catch('final'),
  text: z.string(),
  startMs: z.number().catch(0),
  endMs: z.number().nullable().catch(null),
  timeBase: textOrNull,
  detectedLanguage: textOrNull,
  speakerId: textOrNull,
  translateText: textOrNull,
  translateLang: textOrNull,
})

export type CaptionSegment = Readonly<z.output<typeof segmentSchema>>

/** Reads a segment from the backend or from a manifest. */
export function readCaptionSegment(value: unknown): CaptionSegment | null {
  return segmentSchema.safeParse(value).data ?? null
}

export function readStoredSegments(captions: RecordingCaptions | undefined): CaptionSegment[] {
  return (captions?.segments ?? []).flatMap((stored) => readCaptionSegment(stored) ?? [])
}

/** Adds the segment, or replaces an older revision of it. */
export function mergeSegment(segments: Map<string, CaptionSegment>, segment: CaptionSegment): void {
  if ((segments.get(segment.segmentId)?.revision ?? -Infinity) <= segment.revision)
    segments.set(segment.segmentId, segment)
}

export function sortSegments(segments: readonly CaptionSegment[]): readonly CaptionSegment[] {
  return segments.toSorted((a, b) => a.startMs - b.startMs)
}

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

const storedForms = new WeakMap<CaptionSegment, Record<string, unknown>>()

/** Without the members that are null, since a long recording's captions are written with every save. */
export function toStoredSegment(segment: CaptionSegment): Record<string, unknown> {
  const stored =
    storedForms.get(segment) ?? Object.fromEntries(Object.entries(segment).filter(([, value]) => value !== null))
  storedForms.set(segment, stored)
  return stored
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

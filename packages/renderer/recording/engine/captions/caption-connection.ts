import type { PBCaptionSegment } from '#shared/backend-api/caption-messages'
import { CAPTION_MAX_ROTATIONS, CAPTION_ROTATION_WINDOW_MS } from '../limits'
import { dropStream, flushQueue, retryLater } from './caption-feed'
import { mergeSegment, readCaptionSegment } from './caption-segments'
import type { CaptionStreamEvent } from './caption-stream'
import {
  batchSegments,
  type CaptionLink,
  type Captions,
  markHealthy,
  persistCaptions,
  setStatus,
} from './captions-state'

const BLOCKING_REASONS = ['auth', 'no-credits', 'unsupported-language']

function acceptSegment(captions: Captions, { parameters }: CaptionLink, received: PBCaptionSegment): void {
  // Ids are unique only within their stream.
  const isRotated = parameters.streamId !== captions.options.read().recordingId
  const segmentId = isRotated ? `${parameters.streamId}:${received.segmentId}` : received.segmentId
  const segment = readCaptionSegment({ ...received, segmentId })
  if (segment === null) return
  markHealthy(captions)
  const { finals, partials } = captions
  const isNoise = segment.text.trim() === ''
  const isFinal = !isNoise && segment.state === 'final'
  if (isNoise || isFinal) partials.delete(segmentId)
  else if (!finals.has(segmentId)) mergeSegment(partials, segment)
  if (isFinal) mergeSegment(finals, segment)
  batchSegments(captions, { hasFinal: isFinal })
}

function mayRotate(captions: Captions, reason: string): boolean {
  const recent = captions.rotationTimesMs.filter((atMs) => Date.now() - atMs < CAPTION_ROTATION_WINDOW_MS)
  return reason === 'stream-ended' && !captions.options.read().paused && recent.length < CAPTION_MAX_ROTATIONS
}

function rotate(captions: Captions, { parameters }: CaptionLink, reason: string): void {
  const streamId = `local-${crypto.randomUUID()}`
  captions.rotatedStreamId = streamId
  captions.rotationTimesMs.push(Date.now())
  dropStream(captions)
  const { generation: previousGeneration, startSample } = parameters
  captions.options.onChainRotated({ reason, previousGeneration, startSample, streamId })
  setStatus(captions, 'connecting')
  captions.wake()
}

function handleEvent(captions: Captions, link: CaptionLink, event: CaptionStreamEvent): void {
  if (event.kind === 'segment') {
    acceptSegment(captions, link, event.segment)
  } else if (event.kind === 'ready') {
    link.ready = { atMs: Date.now(), canTranslate: event.capTranslate }
    captions.partials.clear()
    batchSegments(captions, { hasFinal: false })
    flushQueue(captions)
    captions.wake()
  } else if (mayRotate(captions, event.reason)) {
    rotate(captions, link, event.reason)
  } else {
    dropStream(captions, 'asr-unavailable')
    captions.isBlocked = BLOCKING_REASONS.includes(event.reason)
    if (captions.isBlocked) setStatus(captions, 'blocked')
    else retryLater(captions)
  }
}

export function connect(captions: Captions): void {
  const { options, rotatedStreamId } = captions
  const { recordingId, channels, language, translateTo, captions: stored } = options.read()
  const streamId = rotatedStreamId ?? stored?.streamId ?? recordingId
  const generation = rotatedStreamId === null ? (stored?.generation ?? 0) + 1 : 1
  const parameters = { streamId, generation, channels, language, translateTo, startSample: captions.ledger.covered() }
  captions.rotatedStreamId = null
  try {
    persistCaptions(captions, { generation, ...(streamId !== recordingId && { streamId }) })
    const stream = options.open(parameters, (event) => captions.link === link && handleEvent(captions, link, event))
    const link: CaptionLink = { stream, parameters, ready: null, pausing: null }
    captions.link = link
    setStatus(captions, 'connecting')
  } catch (error) {
    options.onError(error)
    dropStream(captions, 'asr-unavailable')
    retryLater(captions)
  }
}

/** Lets the stream finish its last captions. Audio that arrives meanwhile waits for the next stream. */
export function pauseStream(captions: Captions, link: CaptionLink): void {
  link.pausing ??= link.stream.pause().then(() => {
    if (captions.link !== link) return
    dropStream(captions, captions.options.read().paused ? 'asr-unavailable' : undefined)
    captions.wake()
  })
}

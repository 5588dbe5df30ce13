import type { RecordingCaptions } from '#shared/recording-domain/recording-manifest'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import { CAPTION_BATCH_MS } from '../limits'
import { type CaptionSegment, readStoredSegments, sortSegments, toStoredSegment } from './caption-segments'
import type { CaptionStream, CaptionStreamEvent, CaptionStreamParameters } from './caption-stream'
import { type CoverageLedger, createCoverageLedger, EMPTY_COVERAGE } from './coverage-ledger'

/** "unavailable" retries by itself; "blocked" waits for a forced wake. */
export type CaptionsStatus = 'waiting' | 'connecting' | 'active' | 'paused' | 'unavailable' | 'blocked' | 'stopped'

/** What the screens show. */
export interface CaptionsView {
  readonly status: CaptionsStatus
  /** Stays true through the attempts to reconnect. */
  readonly isOffline: boolean
  readonly canTranslate: boolean
  readonly translateTarget: string | null
  readonly segments: readonly CaptionSegment[]
}

/** The recording and its session, as far as captions depend on them. */
export interface CaptionedRecording {
  readonly recordingId: string
  readonly channels: PcmChannels
  readonly captions: RecordingCaptions | undefined
  readonly confirmedSampleCount: number
  /** True while paused, too. False once the recording is sealed. */
  readonly capturing: boolean
  readonly paused: boolean
  readonly sealed: boolean
  readonly online: boolean
  readonly language: string | null
  readonly translateTo: string | null
}

export interface LiveCaptionsOptions {
  read(): CaptionedRecording
  changed(): void
  persist(captions: RecordingCaptions): void
  /** The first event must not arrive before this returns. */
  open(parameters: CaptionStreamParameters, onEvent: (event: CaptionStreamEvent) => void): CaptionStream
  /** Resolves once the last audio before a pause has been offered. */
  awaitPauseDrain(): Promise<unknown> | undefined
  onError(error: unknown): void
  onChainRotated(rotation: { reason: string; previousGeneration: number; startSample: number; streamId: string }): void
}

/** One connection. Its callbacks count only while it is the client's `link`. */
export interface CaptionLink {
  readonly stream: CaptionStream
  parameters: CaptionStreamParameters
  ready: { readonly atMs: number; readonly canTranslate: boolean } | null
  pausing: Promise<void> | null
}

/** The client's state. The modules beside this one are functions of it. */
export interface Captions {
  readonly options: LiveCaptionsOptions
  readonly ledger: CoverageLedger
  wake(): void
  view: CaptionsView
  /** Both by id. */
  readonly finals: Map<string, CaptionSegment>
  readonly partials: Map<string, CaptionSegment>
  /** Present while segments have changed that are not shown and stored yet. */
  batch: { readonly timer: ReturnType<typeof setTimeout>; hasFinal: boolean } | null
  link: CaptionLink | null

  isBlocked: boolean
  attempts: number
  retryTimer: ReturnType<typeof setTimeout> | null
  rotationTimesMs: number[]
  rotatedStreamId: string | null

  backpressureSinceMs: number | null
  drainTimer: ReturnType<typeof setTimeout> | null
}

const EMPTY_CAPTIONS: RecordingCaptions = { generation: 0, segments: [], coverage: EMPTY_COVERAGE }

/** The view of a recording that has not captured in this page. */
export function viewStoredCaptions(captions: RecordingCaptions | undefined): CaptionsView {
  const segments = sortSegments(readStoredSegments(captions))
  const translateTarget = segments.findLast(({ translateLang }) => translateLang)?.translateLang ?? null
  return { status: 'waiting', isOffline: false, canTranslate: false, translateTarget, segments }
}

export function createCaptionsState(options: LiveCaptionsOptions, wake: () => void): Captions {
  const { captions = EMPTY_CAPTIONS } = options.read()
  const view = viewStoredCaptions(captions)
  return {
    options,
    wake,
    view,
    ledger: createCoverageLedger(captions.coverage),
    finals: new Map(view.segments.map((segment) => [segment.segmentId, segment])),
    partials: new Map(),
    batch: null,
    link: null,
    isBlocked: false,
    attempts: 0,
    retryTimer: null,
    rotationTimesMs: [],
    rotatedStreamId: null,
    backpressureSinceMs: null,
    drainTimer: null,
  }
}

export function updateView(captions: Captions, change: Partial<CaptionsView>): void {
  if (Object.entries(change).every(([key, value]) => Reflect.get(captions.view, key) === value)) return
  captions.view = { ...captions.view, ...change }
  captions.options.changed()
}

export function setStatus(captions: Captions, status: CaptionsStatus): void {
  // After a failure, a new stream has to last for a while: where nothing recognises speech, each one is refused again.
  const isRunning = status === 'connecting' || status === 'active'
  const isOffline = isRunning ? captions.attempts > 0 : status === 'unavailable' || status === 'blocked'
  updateView(captions, { status, isOffline, canTranslate: captions.link?.ready?.canTranslate ?? false })
}

export function markHealthy(captions: Captions): void {
  captions.attempts = 0
  captions.rotationTimesMs = []
  updateView(captions, { isOffline: false })
}

/** Stores the change together with the present coverage. Without a change it stores only a coverage that differs. */
export function persistCaptions({ options, ledger }: Captions, change?: Partial<RecordingCaptions>): void {
  const { captions: stored = EMPTY_CAPTIONS, confirmedSampleCount, capturing } = options.read()
  if (!capturing) ledger.giveUp('interrupted', confirmedSampleCount)
  const coverage = ledger.describe(stored.coverage, confirmedSampleCount)
  if (change || coverage !== stored.coverage) options.persist({ ...stored, ...change, coverage })
}

/**
 * Showing and storing cost as much as the list is long. The page also carries the audio, so a burst of captions pays
 * that price once.
 */
export function batchSegments(captions: Captions, { hasFinal }: { hasFinal: boolean }): void {
  captions.batch ??= { timer: setTimeout(commitSegments, CAPTION_BATCH_MS, captions), hasFinal }
  captions.batch.hasFinal ||= hasFinal
}

export function commitSegments(captions: Captions): void {
  const { batch, finals, partials } = captions
  if (batch === null) return
  clearTimeout(batch.timer)
  captions.batch = null
  if (batch.hasFinal) persistCaptions(captions, { segments: [...finals.values()].map(toStoredSegment) })
  updateView(captions, { segments: sortSegments([...finals.values(), ...partials.values()]) })
}

import { FRAME_SAMPLES } from '#shared/recording-domain/storage/pcm-geometry'
import type { LiveCaptionsOptions } from '../captions/captions-state'
import { createLiveCaptionsClient, type LiveCaptionsClient } from '../captions/live-captions-client'
import { reportCaptionCheckpointRotation } from '../faults/storage-warnings'
import type { AnnouncedFrame } from '../pipeline-client/worker-link'
import { type Custody, phaseOf } from './custody'
import { accept, type CustodyFlight, confirmedAudio, type FlightCaptions, isUnfinished } from './flight'
import { reportFlightFault } from './flight-failure'
import { scheduleFlush } from './manifest-writes'

// Each write replaces the whole manifest, so a long list of captions is written less often.
const FLUSH_DELAY_PER_SEGMENT_MS = 20
const MAX_FLUSH_DELAY_MS = 30_000

export interface CaptionCloud extends Pick<LiveCaptionsOptions, 'open'> {
  isAvailable(): boolean
  /** Notifies, for the life of the page, when the network or the token changes. */
  subscribe(listener: () => void): void
}

function createClient(
  custody: Custody,
  flight: CustodyFlight & FlightCaptions,
  cloud: CaptionCloud,
): LiveCaptionsClient {
  let flushTimer: ReturnType<typeof setTimeout> | undefined
  function flush(): void {
    clearTimeout(flushTimer)
    flushTimer = undefined
    if (flight.failure === null && custody.leave === null && !flight.accepted.abandon) scheduleFlush(custody, flight)
  }

  const client: LiveCaptionsClient = createLiveCaptionsClient({
    open: cloud.open,
    awaitPauseDrain: () => flight.pauseDrain,
    read() {
      const { phase, language, translateTo } = custody.session.read()
      const isOpen = custody.active === flight && isUnfinished(flight)
      return {
        recordingId: flight.id,
        channels: flight.record.format.channels,
        captions: flight.accepted.captions,
        confirmedSampleCount: confirmedAudio(flight).sampleCount,
        capturing: isOpen && (phase.kind === 'recording' || phase.kind === 'paused'),
        paused: phase.kind === 'paused',
        sealed: flight.accepted.sealedContent !== null,
        online: cloud.isAvailable(),
        language,
        translateTo,
      }
    },
    changed() {
      flight.captionsView = client.view()
      custody.notify(flight)
    },
    persist(captions) {
      // Retention removes the captions of a published recording, and they must not come back.
      if (flight.accepted.abandon || (!isUnfinished(flight) && flight.accepted.captions === undefined)) return
      accept(flight, { captions })
      const isFlowing = custody.active === flight && phaseOf(custody) === 'recording'
      const delayMs = Math.min(MAX_FLUSH_DELAY_MS, captions.segments.length * FLUSH_DELAY_PER_SEGMENT_MS)
      if (isFlowing) flushTimer ??= setTimeout(flush, delayMs)
      else flush()
    },
    onError: (error) => reportFlightFault(custody, flight, error, { level: 'warning', scope: 'host:captions' }),
    onChainRotated(rotation) {
      const origin = custody.reporter.captureOrigin({ recordingId: flight.id }, flight.record.owner)
      reportCaptionCheckpointRotation(custody.reporter, flight.record, { ...rotation, origin })
    },
  })
  return client
}

/** Gives every recording that captures in this page its live captions. */
export function followCaptions(custody: Custody, cloud: CaptionCloud) {
  const clients = new WeakMap<CustodyFlight, LiveCaptionsClient>()
  const activeClient = () => (custody.active ? clients.get(custody.active) : undefined)
  let last: { key: string; client?: LiveCaptionsClient } = { key: '' }

  custody.session.subscribe(() => {
    const flight = custody.active
    const { phase, language, translateTo } = custody.session.read()
    const key = [flight?.id, phase.kind, language, translateTo].join()
    if (key === last.key) return
    if (flight && phase.kind === 'recording' && !clients.has(flight))
      clients.set(flight, createClient(custody, flight, cloud))
    last.client?.wake()
    last = { key, client: activeClient() }
    last.client?.wake(phase.kind === 'recording')
  })
  custody.wake.add((flight) => {
    // While audio flows, a wake after each write would store a newer coverage and so cause the next write.
    if (custody.active !== flight || phaseOf(custody) !== 'recording') clients.get(flight)?.wake()
  })

  const retryCaptions = () => activeClient()?.wake(true)
  cloud.subscribe(retryCaptions)
  return {
    retryCaptions,
    captionFrame: ({ seq, data }: AnnouncedFrame) => activeClient()?.audio({ startSample: seq * FRAME_SAMPLES, data }),
  }
}

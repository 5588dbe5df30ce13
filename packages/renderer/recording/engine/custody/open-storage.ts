import { MAX_RECORDING_FRAMES } from '../limits'
import { buildCapturePlan } from '../phase-rules'
import { blockStart, releaseCaptureLease, takeCaptureLease } from './capture-lease'
import { type Custody, phaseOf } from './custody'
import {
  accept,
  type CapturePipeline,
  type CustodyFlight,
  confirmedAudio,
  hasReachedDurationLimit,
  raiseWatermark,
} from './flight'
import { failAndDrain } from './flight-failure'
import { holdWriterLease, writeManifest } from './manifest-writes'
import { handlePipelineSignal } from './pipeline-signals'

/** Takes over audio that reached the file without being confirmed, as after a crash of the worker. */
export async function recoverFlightAudioCheckpoint(custody: Custody, flight: CustodyFlight): Promise<void> {
  const previous = confirmedAudio(flight)
  const checkpoint = await custody.store.recoverAudioCheckpoint({ ...flight.record, audio: previous })
  if (checkpoint === null || !raiseWatermark(flight, checkpoint.audio)) return
  custody.reporter.breadcrumb('local-audio-recovered', {
    recordingId: flight.id,
    previousSampleCount: previous.sampleCount,
    recoveredSampleCount: checkpoint.audio.sampleCount,
  })
}

/** Notes where the recording goes on after a gap. Returns false when there is no audio before it. */
export function acceptInterruption(flight: CustodyFlight): boolean {
  const sample = confirmedAudio(flight).sampleCount
  if (sample === 0) return false
  // An attempt that recorded nothing is the same gap.
  const earlier = flight.accepted.interruptions.filter((interruption) => interruption.sample !== sample)
  accept(flight, { interruptions: [...earlier, { sample, resumedAt: Date.now() }] })
  return true
}

/** The order matters: a recording is on disk, and listed as an obligation, before its first sample is captured. */
async function runOpenSequence(custody: Custody, flight: CustodyFlight & CapturePipeline): Promise<void> {
  const { store, pipeline, session } = custody
  const isCurrent = () => custody.active === flight && !flight.accepted.abandon && phaseOf(custody) === 'starting'

  if (!isCurrent()) return
  await holdWriterLease(custody, flight)
  if (!isCurrent()) return
  await store.initPcm(flight.accepted)
  await writeManifest(custody, flight)
  if (!isCurrent() || !(await takeCaptureLease(custody, flight, isCurrent))) return
  await recoverFlightAudioCheckpoint(custody, flight)
  if (!isCurrent()) return
  if (hasReachedDurationLimit(flight)) {
    custody.apply({ type: 'FRAMES_PERSISTED', upToSeq: MAX_RECORDING_FRAMES - 1 })
    return
  }
  if (acceptInterruption(flight)) await writeManifest(custody, flight)
  if (!isCurrent()) return

  const resume = confirmedAudio(flight)
  const transport = await store.openCaptureTransport(flight.record, resume)
  if (!isCurrent()) {
    if (transport.kind === 'port') transport.port.close()
    return
  }
  const { sources } = buildCapturePlan(session.read().sources)
  const plan = { directory: flight.id, channels: flight.record.format.channels, sources, resume, transport }
  flight.run = pipeline.open(plan, (signal) => handlePipelineSignal(custody, flight, signal))
  void pipeline.probeStorage()
}

/** Opens the active flight's storage and pipeline. It never rejects: an error fails the flight. */
export function openStorage(custody: Custody, flight: CustodyFlight & CapturePipeline): Promise<void> {
  if (flight.run !== null) return Promise.resolve()
  blockStart(flight, null)
  flight.opening ??= runOpenSequence(custody, flight)
    .catch((error: unknown) => void failAndDrain(custody, flight, error))
    .finally(() => {
      flight.opening = null
      if (flight.run === null) releaseCaptureLease(flight)
      custody.notify(flight)
    })
  custody.notify(flight)
  return flight.opening
}

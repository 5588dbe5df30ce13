import { AUDIO_REF, assetRef, distinctByteRefs } from '#shared/recording-domain/publication/byte-releases'
import type { RecordingAbandon } from '#shared/recording-domain/recording-manifest'
import { isQuotaError } from '../recording-failure'
import type { Custody } from './custody'
import { accept, type CustodyFlight, confirmedAudio, type FlightRetention, isSealed } from './flight'
import { failAndDrain, forgetFailure } from './flight-failure'
import { pulseDirtyTargets, writeManifest } from './manifest-writes'
import { deactivate, drainCapture } from './release-capture'

function buildIntent({ id, record, accepted, assets }: CustodyFlight): RecordingAbandon {
  const released = (accepted.releases ?? []).map(({ ref }) => ref)
  return {
    operationId: `abandon:${id}`,
    status: record.publication ? 'published' : 'abandoned',
    files: distinctByteRefs([AUDIO_REF, ...[...assets.keys()].map(assetRef), ...released]),
    cleared: false,
  }
}

export function traceAbandon(
  custody: Custody,
  flight: CustodyFlight,
  phase: 'requested' | 'committed' | 'cleared',
): void {
  custody.reporter.breadcrumb('local-recording-abandoned', {
    recordingId: flight.id,
    phase,
    wasSealed: isSealed(flight),
  })
}

/**
 * Once the intent is on disk, a crash cannot bring the recording back: the next start continues the discard. A full disk
 * has no room even for the intent until the audio is gone.
 */
async function recordIntent(custody: Custody, flight: CustodyFlight): Promise<void> {
  if (!flight.accepted.abandon) {
    traceAbandon(custody, flight, 'requested')
    accept(flight, { abandon: buildIntent(flight) })
    pulseDirtyTargets(custody, flight)
    custody.wake.emit(flight)
    custody.notify(flight)
  }
  if (flight.record.abandon) return
  try {
    await writeManifest(custody, flight)
  } catch (error) {
    if (!isQuotaError(error)) throw error
    await stopEverything(flight)
    await custody.store.deleteAudio(flight.record)
    await writeManifest(custody, flight)
  }
}

/** Nothing may still be writing when the files are listed. */
async function stopEverything(flight: CustodyFlight): Promise<void> {
  await flight.opening
  flight.run?.stopForDiscard()
  const assetWrites = [...flight.assets.values()].map(({ write }) => write)
  const background = [flight.stopping?.promise, flight.publishing.step?.done, flight.retentionWork]
  await Promise.allSettled([drainCapture(flight), ...background, ...assetWrites])
  await flight.writes
}

async function commitAbandon(custody: Custody, flight: CustodyFlight & FlightRetention): Promise<void> {
  const inventory = await custody.store.listBytes(flight.record)
  const { record, accepted } = flight
  if (!accepted.abandon) throw new Error('Recording discard intent is missing')
  forgetFailure(flight)
  flight.retentionIssue = null
  flight.memoSources.clear()
  accept(flight, {
    audio: confirmedAudio(flight),
    backup: record.backup,
    finishRequest: record.finishRequest,
    sealedAt: record.sealedAt ?? Date.now(),
    sealedContent: record.sealedContent ?? record.content,
    abandon: {
      ...accepted.abandon,
      files: distinctByteRefs([...accepted.abandon.files, ...inventory]),
      cleared: false,
    },
  })
  await writeManifest(custody, flight)
  traceAbandon(custody, flight, 'committed')
}

async function runAbandon(custody: Custody, flight: CustodyFlight & FlightRetention): Promise<void> {
  // Lets the caller mark the abandon as running before anybody hears of it.
  await Promise.resolve()
  try {
    await recordIntent(custody, flight)
    await stopEverything(flight)
    await commitAbandon(custody, flight)
    deactivate(custody, flight)
    custody.recordingsChanged.emit()
  } catch (error) {
    throw failAndDrain(custody, flight, error)
  } finally {
    flight.abandoning = null
    custody.notify(flight)
    custody.wake.emit(flight)
  }
}

/** Discards the recording. Resolves once that is committed; retention then deletes the bytes. */
export function abandonRecording(custody: Custody, flight: CustodyFlight & FlightRetention): Promise<void> {
  if (flight.record.abandon?.cleared) return Promise.resolve()
  flight.abandoning ??= runAbandon(custody, flight)
  return flight.abandoning
}

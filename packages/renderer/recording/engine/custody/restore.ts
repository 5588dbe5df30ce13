import { normalizeCloudId } from '#shared/recording-domain/ids'
import { attachFinishRequest } from '#shared/recording-domain/publication/finish-request'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { errorNameOf } from '../recording-failure'
import { createRecordingTarget } from '../store/new-manifest'
import { abandonRecording } from './abandon'
import type { Custody } from './custody'
import { accept, type CustodyFlight, createFlight, raiseWatermark, recordWritten } from './flight'
import { scheduleFlush } from './manifest-writes'
import { completeStop, describeFlight } from './seal'

type Manifest = RecordingManifestV1

function withTarget(record: Manifest): Manifest {
  const { target, publication, abandon, cloud, recordingId, createdAt } = record
  if (target || publication || abandon) return record
  const fromCloud = cloud && { noteId: normalizeCloudId(cloud.noteId), memoId: normalizeCloudId(cloud.memoId) }
  return { ...record, target: fromCloud ?? createRecordingTarget(recordingId, createdAt) }
}

function withSettledAbandon(record: Manifest): Manifest {
  const { abandon, publication } = record
  if (abandon?.status !== 'pending') return record
  return { ...record, abandon: { ...abandon, status: publication ? 'published' : 'abandoned' } }
}

/** Takes over the audio that was flushed after the last manifest write. Returns false when it could not be read. */
async function recoverAudio({ store, reporter }: Custody, flight: CustodyFlight): Promise<boolean> {
  const { record, id: recordingId } = flight
  if (record.sealedAt !== null || record.abandon) return true
  try {
    const checkpoint = await store.recoverAudioCheckpoint(record)
    if (checkpoint === null) return true
    // Even on a full disk, where the write below fails, the user sees and can export all of the audio.
    raiseWatermark(flight, checkpoint.audio)
    const recovered = { ...record, ...checkpoint }
    await store.write(recovered)
    recordWritten(flight, recovered)
    accept(flight, recovered)
    const counts = { previousSampleCount: record.audio.sampleCount, recoveredSampleCount: checkpoint.audio.sampleCount }
    reporter.breadcrumb('local-audio-recovered', { recordingId, ...counts })
    return true
  } catch (error) {
    reporter.breadcrumb('local-restore-audio-recovery-deferred', { recordingId, errorName: errorNameOf(error) })
    return false
  }
}

/** One that never got a microphone, and in which nothing was written, is none. */
const isBegun = ({ audio, content, sealedAt, abandon }: Manifest) =>
  audio.sampleCount > 0 || content.revision > 0 || sealedAt !== null || Boolean(abandon)

/** Repairs what a crash or an older version left behind. The flight keeps the writer lease. */
async function loadFlight(custody: Custody, recordingId: string, owner: RecordingOwner): Promise<CustodyFlight | null> {
  const { store } = custody
  // The first read may rebuild the manifest, for which the store needs the lease itself.
  if ((await store.load(recordingId, owner)) === null) return null
  const release = await store.acquire(recordingId)
  try {
    const stored = await store.load(recordingId, owner)
    if (stored === null) return await release().then(() => null)
    const repaired = attachFinishRequest(withSettledAbandon(withTarget(stored)))
    if (repaired !== stored) await store.write(repaired)
    const flight = createFlight(repaired, release)
    const isRead = await recoverAudio(custody, flight)
    return isRead && !isBegun(flight.record) ? await release().then(() => null) : flight
  } catch (error) {
    await release()
    throw error
  }
}

/** Takes custody of a recording found on disk. Null when it is not this owner's. */
export async function restoreFlight(
  custody: Custody,
  recordingId: string,
  owner: RecordingOwner,
): Promise<CustodyFlight | null> {
  const flight = await loadFlight(custody, recordingId, owner)
  if (flight === null) return null
  const { sealedAt, abandon } = flight.record
  const state = { sealed: sealedAt !== null, interrupted: sealedAt === null, abandoned: Boolean(abandon) }
  custody.reporter.breadcrumb('local-recording-restored', { ...describeFlight(flight), ...state })

  custody.flights.set(recordingId, flight)
  // A failure shows on the flight. Starting first keeps retention from working with an incomplete list of files.
  if (abandon) abandonRecording(custody, flight).catch(() => {})
  custody.recordingsChanged.emit()
  completeStop(custody, flight)
  scheduleFlush(custody, flight)
  custody.wake.emit(flight)
  return flight
}

import type { ExportOutcome } from '#shared/ipc/recording-vault'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import type { RecordingByteRef } from '#shared/recording-domain/storage/manifest-custody-view'
import type { Off } from '#shared/state/disposables'
import type { PlaybackMedia } from '../../vault/vault-client'
import { IncompleteAudioError } from '../store/stored-audio'
import { abandonRecording } from './abandon'
import { type AssetTarget, addAsset, readAsset, removeAsset, retryAsset, retryFailedAssets } from './assets'
import { type CapturedMemo, captureMemo, flushContent, releaseMemo, updateContent } from './content'
import type { ContentChange } from './content-changes'
import type { Custody } from './custody'
import { type CustodyFlight, confirmedAudio, isSealed, type StopResult } from './flight'
import { clearFailure, failFlight } from './flight-failure'
import { writeManifest } from './manifest-writes'
import { type NoteHandoffResult, prepareNoteHandoff } from './note-handoff'
import { retrySync } from './publication'
import { drainCapture } from './release-capture'
import { retainBytes, retryRetention } from './retention'
import { stopRecording } from './seal'
import type { LocalRecordingSnapshot } from './snapshot'
import { resumeRecording, retryStart } from './start-capture'

/** The only way in which screens touch a local recording. An edit never waits for the disk. */
export interface LocalRecordingHandle extends Pick<RecordingManifestV1, 'owner' | 'format'> {
  readonly id: string
  /** The same object until the recording changes. */
  getSnapshot(): LocalRecordingSnapshot
  subscribe(listener: () => void): Off

  pause(): void
  /** Continues after a pause, an interruption, a blocked start or a failure of the sources. */
  resume(): void
  /** For a recording without any audio, after any kind of failure. */
  retryStart(): void
  /** After a storage failure: writes what is still unsaved, or finishes the stop or discard that was blocked. */
  retrySave(): Promise<void>
  /** Never rejects. */
  stop(): Promise<StopResult>
  /** Resolves once the discard is committed; the bytes are deleted afterwards. */
  abandon(): Promise<void>
  retryRetention(): void
  /** After a publication issue, or instead of waiting for the next attempt. */
  retrySync(): void
  /** Never rejects. */
  prepareNoteHandoff(signal: AbortSignal): Promise<NoteHandoffResult>

  updateContent(change: ContentChange): void
  flushContent(): Promise<void>
  captureMemo(memoId: string, read: () => { readonly color?: string | null } | null): CapturedMemo
  releaseMemo(memoId: string): void

  addAsset(file: File, target: AssetTarget): string | null
  removeAsset(assetId: string): void
  retryAsset(assetId: string): void
  readAsset(assetId: string): Promise<Blob>
  retainBytes(refs: readonly RecordingByteRef[]): Off | null

  /** The vault refuses playback while the recording is capturing. */
  openPlaybackMedia(): Promise<PlaybackMedia>
  exportAudioToDisk(suggestedFileName: string, signal?: AbortSignal): Promise<ExportOutcome>
}

/** Tries the audio that was flushed last, and falls back to what the manifest confirms. */
async function withNewestAudio<Result>(
  custody: Custody,
  flight: CustodyFlight,
  use: (record: RecordingManifestV1) => Promise<Result>,
): Promise<Result> {
  const record = { ...flight.record, releases: flight.accepted.releases }
  const audio = confirmedAudio(flight)
  if (audio === record.audio) return use(record)
  try {
    return await use({ ...record, audio })
  } catch (error) {
    // Anything but a short file would fail again, or quietly export less than was recorded.
    if (!(error instanceof IncompleteAudioError)) throw error
    custody.reporter.breadcrumb('local-audio-tail-fallback', { recordingId: flight.id, errorName: error.name })
    return use(record)
  }
}

async function retrySave(custody: Custody, flight: CustodyFlight): Promise<void> {
  if (flight.accepted.abandon) return abandonRecording(custody, flight)
  if (flight.accepted.sealedContent !== null && !isSealed(flight)) {
    const result = await stopRecording(custody, flight)
    if (result.kind === 'blocked') throw result.error
    return
  }
  if (flight.failure !== null) {
    await drainCapture(flight).catch((error: unknown) => Promise.reject(failFlight(custody, flight, error)))
    await writeManifest(custody, flight)
    clearFailure(custody, flight)
  }
  retryFailedAssets(custody, flight)
  retryRetention(custody, flight)
  retrySync(custody, flight)
  return flushContent(custody, flight)
}

export function createLocalRecordingHandle(
  custody: Custody,
  flight: CustodyFlight,
  getSnapshot: () => LocalRecordingSnapshot,
): LocalRecordingHandle {
  const { store } = custody
  const bind =
    <Args extends unknown[], Result>(step: (custody: Custody, flight: CustodyFlight, ...args: Args) => Result) =>
    (...args: Args) =>
      step(custody, flight, ...args)

  return {
    id: flight.id,
    owner: flight.record.owner,
    format: flight.record.format,
    getSnapshot,
    subscribe: flight.listeners.add,
    pause: () => custody.active === flight && custody.apply({ type: 'pause' }),
    resume: bind(resumeRecording),
    retryStart: bind(retryStart),
    retrySave: bind(retrySave),
    stop: bind(stopRecording),
    abandon: bind(abandonRecording),
    retryRetention: bind(retryRetention),
    retrySync: bind(retrySync),
    prepareNoteHandoff: bind(prepareNoteHandoff),
    updateContent: bind(updateContent),
    flushContent: bind(flushContent),
    captureMemo: bind(captureMemo),
    releaseMemo: bind(releaseMemo),
    addAsset: bind(addAsset),
    removeAsset: bind(removeAsset),
    retryAsset: bind(retryAsset),
    readAsset: bind(readAsset),
    retainBytes: bind(retainBytes),
    openPlaybackMedia: () => withNewestAudio(custody, flight, store.openPlaybackMedia),
    exportAudioToDisk: (name, signal) =>
      withNewestAudio(custody, flight, (record) => store.exportAudioToDisk(record, name, signal)),
  }
}

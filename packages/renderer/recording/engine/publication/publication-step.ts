import type { NoteSnapshot } from '#renderer/data/notes/note-fetches'
import type { CallBody } from '#shared/backend-api/call'
import type * as api from '#shared/backend-api/notes'
import type { FinishReceipt, FinishRequest } from '#shared/backend-api/recording'
import type { RecordingAsset, RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'

export interface PublicationProgress {
  readonly state: 'preparing' | 'saving' | 'transferring' | 'waiting-for-network'
  readonly phase?: 'audio' | 'attachments'
  /** From 0 to 1, while preparing or transferring. */
  readonly progress?: number
}

export type PublicationBlockReason =
  /** The note is gone, or has lost the recording or a memo that is to be changed. */
  | 'note-changed'
  | 'published-asset-receipt-conflict'
  | 'receipt-mismatch'
  | 'storage-full'
  | 'too-large'
  | 'rejected'
  | 'no-audio'
  | 'audio-failed'
  /** This machine's disk has no room for the file that is to be uploaded. */
  | 'disk-full'
  | 'sync-failed'

/** Trying again will not help until somebody changes something. */
export class PublicationBlockedError extends Error {
  override readonly name = 'PublicationBlockedError'
  readonly reason: PublicationBlockReason

  constructor(reason: PublicationBlockReason, cause?: unknown) {
    super(`Recording publication is blocked: ${reason}`, { cause })
    this.reason = reason
  }
}

/** Nothing is wrong, but the step cannot end now: the note does not show a write yet, or the session has changed. */
export class PublicationDeferredError extends Error {
  override readonly name = 'PublicationDeferredError'
}

type Write<Call extends typeof api.addMemo | typeof api.editMemo | typeof api.addAttachments> = Omit<
  CallBody<Call>,
  'source'
>

/**
 * The backend for one step of one owner. Every call rejects once the step is aborted or the session has changed, so
 * a step needs no checks of its own between its calls.
 */
export interface PublicationCloud {
  /** Both uploads return the id under which the backend has stored the file. */
  uploadAudio(upload: AudioUpload, onProgress: (fraction: number) => void): Promise<string>
  uploadAsset(asset: RecordingAsset, bytes: Blob, onProgress: (fraction: number) => void): Promise<string>
  finish(request: FinishRequest): Promise<FinishReceipt>

  readNote(noteId: string): Promise<NoteSnapshot>
  editTitle(noteId: string, title: string): Promise<void>
  addMemo(body: Write<typeof api.addMemo>): Promise<void>
  editMemo(body: Write<typeof api.editMemo>): Promise<void>
  addAttachments(body: Write<typeof api.addAttachments>): Promise<void>
  deleteAttachments(body: Write<typeof api.addAttachments>): Promise<void>
  /** Runs the write when the note's editor is not saving the same title or memo. */
  inTurn<Result>(noteId: string, entityKey: string, write: () => Promise<Result>): Promise<Result>
  /** Puts the note into this window's caches and tells the other windows. */
  announce(snapshot: NoteSnapshot): void
}

export interface AudioUpload extends Pick<RecordingManifestV1, 'recordingId' | 'owner'> {
  readonly noteId: string
  readonly fileId: string
  readonly byteLength: number
  /** Names an ephemeral file to send instead of the recording's own M4A. */
  readonly restoreId?: string
}

/** One step of a publication. It returns what must be on disk before the next step starts. */
export interface PublicationStep {
  /** The manifest as it is on disk. */
  readonly record: RecordingManifestV1
  readonly cloud: PublicationCloud
  /** The ids of the files that earlier attempts of this page have uploaded. */
  readonly uploadedFileIds: Set<string>
  /** Makes the M4A file unless it exists, and returns its size. */
  prepareAudio(onProgress: (fraction: number) => void): Promise<number>
  readAsset(asset: RecordingAsset): Promise<Blob>
  report(progress: PublicationProgress): void
}

import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { normalizeCloudId, toTimedId } from '#shared/recording-domain/ids'
import { isSameCloudId } from '#shared/recording-domain/publication/content-difference'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../vault/vault-client'
import type { AudioUpload, PublicationCloud } from './publication/publication-step'
import type { RecordingBackup } from './store/backup-audio'
import { type RestoredReceipt, restoredReceiptKey, restoredReceiptSchema } from './store/restored-note'
import type { TranscodeAudio } from './store/transcode-audio'

/** A note that is missing this long after it was made has been deleted. Before, the backend may only be late. */
const LATE_NOTE_MS = 10 * 60_000

/** Audio on this machine that is to become a note. */
export interface RestorableAudio {
  readonly directory: string
  readonly owner: RecordingOwner
  readonly createdAt: number
  readonly backup: RecordingBackup | null
  readonly channels: PcmChannels | null
  readonly byteLength: number
}

export interface RestoreContext {
  readonly vault: RecordingVaultClient
  readonly transcodeAudio: TranscodeAudio
  readonly cloud: Pick<PublicationCloud, 'uploadAudio' | 'finish' | 'readNote' | 'announce'>
}

const receiptKeyOf = ({ backup }: RestorableAudio) => restoredReceiptKey(backup === null ? 'audio' : 'backup')

function createReceipt(audio: RestorableAudio, durationMs: number): RestoredReceipt {
  const { backup, channels, byteLength, createdAt } = audio
  const content = { durationMs, title: '', memos: [], markers: [], attachments: [] }
  const hasTwoSources = backup === null && channels === 2
  return {
    byteLength,
    request: {
      noteId: normalizeCloudId(crypto.randomUUID()),
      memoId: toTimedId(crypto.randomUUID(), createdAt),
      ...content,
      ...(hasTwoSources && { channelLayout: ['microphone', 'system'] }),
    },
  }
}

/** A damaged receipt is never replaced: its note may exist. */
async function ensureReceipt(
  vault: RecordingVaultClient,
  audio: RestorableAudio,
  durationMs: number,
): Promise<RestoredReceipt> {
  const key = receiptKeyOf(audio)
  const stored = unwrapVaultResult(await vault.readMeta(audio.directory, key), 'Failed to read recovered note receipt')
  const text =
    stored ??
    unwrapVaultResult(
      await vault.ensureMeta(audio.directory, key, JSON.stringify(createReceipt(audio, durationMs))),
      'Failed to persist recovered note receipt',
    )
  const receipt = parseJsonAs(restoredReceiptSchema, text)
  if (receipt === null) throw new VaultError('corrupted', 'Recovered note receipt is damaged')
  return receipt
}

async function uploadAudio(
  { vault, transcodeAudio, cloud }: RestoreContext,
  { directory: recordingId, owner, backup }: RestorableAudio,
  { byteLength, request }: RestoredReceipt,
): Promise<void> {
  const { noteId, memoId: fileId } = request
  async function send(file: Pick<AudioUpload, 'byteLength' | 'restoreId'>): Promise<void> {
    const storedId = await cloud.uploadAudio({ recordingId, owner, noteId, fileId, ...file }, () => {})
    if (storedId !== fileId) throw new Error('The backend stored the restored audio under another id')
  }
  if (backup !== null) return send({ byteLength })

  // The recording's own M4A belongs to its publication, which may still come.
  const restoreId = fileId
  const destination = { kind: 'ephemeral-restore', restoreId } as const
  const { sizeBytes, sessionId } = await transcodeAudio({ recordingId, destination, pcmBytes: byteLength })
  try {
    await send({ byteLength: sizeBytes, restoreId })
  } finally {
    await vault.cleanupTranscodeOutput(sessionId)
  }
}

/** Makes the note, or completes the one of an earlier attempt. False when that note was deleted since. */
async function makeNote(
  { cloud, vault }: RestoreContext,
  audio: RestorableAudio,
  receipt: RestoredReceipt,
): Promise<boolean> {
  const { noteId } = await cloud.finish(receipt.request)
  // The backend's own time would not do: this machine's clock may be wrong.
  const { madeAtMs = Date.now() } = receipt
  if (receipt.madeAtMs === undefined) {
    const text = JSON.stringify({ ...receipt, madeAtMs })
    unwrapVaultResult(await vault.writeMeta(audio.directory, receiptKeyOf(audio), text))
  }
  try {
    cloud.announce(await cloud.readNote(noteId))
  } catch (error) {
    // The note exists. Its page reads it again, and shows what is wrong if that fails as well.
    return !isNotFoundError(error) || Date.now() - madeAtMs < LATE_NOTE_MS
  }
  return true
}

/** Whether the note that a recording has become still has it. It may be in the trash, where it can be restored. */
async function isNoteKept({ cloud }: RestoreContext, { noteId, memoId }: RecordingBackup): Promise<boolean> {
  try {
    const { note } = await cloud.readNote(noteId)
    return note.memos.some(({ id }) => isSameCloudId(id, memoId))
  } catch (error) {
    if (isNotFoundError(error)) return false
    throw error
  }
}

/**
 * Turns audio found in the vault into a note, unless it is in one already, and returns the note's id. Repeating it never
 * makes a second note.
 */
export async function restoreAudioNote(
  context: RestoreContext,
  audio: RestorableAudio,
  durationMs: number,
): Promise<string> {
  const { vault } = context
  if (audio.backup !== null && (await isNoteKept(context, audio.backup))) return audio.backup.noteId
  // Keeps the backup from being deleted. It is refused while the recording is being captured.
  const lease = unwrapVaultResult(await vault.locks.acquireBackupReader(audio.directory))

  async function restore() {
    const receipt = await ensureReceipt(vault, audio, durationMs)
    await uploadAudio(context, audio, receipt)
    return { noteId: receipt.request.noteId, isKept: await makeNote(context, audio, receipt) }
  }

  try {
    const note = await restore()
    if (note.isKept) return note.noteId
    unwrapVaultResult(await vault.deleteMeta(audio.directory, receiptKeyOf(audio)))
    return (await restore()).noteId
  } finally {
    await lease.release()
  }
}

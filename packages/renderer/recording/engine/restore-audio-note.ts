import { z } from 'zod'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { normalizeCloudId, toTimedId } from '#shared/recording-domain/ids'
import { isSameCloudId } from '#shared/recording-domain/publication/content-difference'
import { type RecordingPublication, recordingManifestSchema } from '#shared/recording-domain/recording-manifest'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingTarget } from '#shared/recording-domain/storage/pcm-header'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../vault/vault-client'
import type { AudioUpload, PublicationCloud } from './publication/publication-step'
import type { RecordingBackup } from './store/backup-audio'
import type { TranscodeAudio } from './store/transcode-audio'

/** Stored beside audio that is restored as a note: the note's identity, which every attempt shares. */
const receiptSchema = z.object({
  byteLength: z.int().positive(),
  request: recordingManifestSchema.shape.finishRequest.unwrap(),
})

type RestoredReceipt = z.output<typeof receiptSchema>

/** Audio on this machine that is to become a note. */
export interface RestorableAudio {
  readonly directory: string
  readonly owner: RecordingOwner
  readonly createdAt: number
  readonly backup: RecordingBackup | null
  readonly manifest: { readonly publication?: RecordingPublication | null } | null
  readonly channels: PcmChannels | null
  readonly byteLength: number
}

export interface RestoreContext {
  readonly vault: RecordingVaultClient
  readonly transcodeAudio: TranscodeAudio
  readonly cloud: Pick<PublicationCloud, 'uploadAudio' | 'finish' | 'readNote' | 'announce'>
}

const receiptKeyOf = ({ backup }: RestorableAudio) =>
  ({ kind: 'restored-receipt', target: backup === null ? 'audio' : 'backup' }) as const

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
): Promise<RestoredReceipt & { isNew: boolean }> {
  const key = receiptKeyOf(audio)
  const stored = unwrapVaultResult(await vault.readMeta(audio.directory, key), 'Failed to read recovered note receipt')
  const text =
    stored ??
    unwrapVaultResult(
      await vault.ensureMeta(audio.directory, key, JSON.stringify(createReceipt(audio, durationMs))),
      'Failed to persist recovered note receipt',
    )
  const receipt = parseJsonAs(receiptSchema, text)
  if (receipt === null) throw new VaultError('corrupted', 'Recovered note receipt is damaged')
  return { ...receipt, isNew: stored === null }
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

/** Makes the note, or completes the one of an earlier attempt. Returns whether it can be found. */
async function makeNote({ cloud }: RestoreContext, { request }: RestoredReceipt): Promise<boolean> {
  const { noteId } = await cloud.finish(request)
  try {
    cloud.announce(await cloud.readNote(noteId))
  } catch (error) {
    // The note exists. Its page reads it again, and shows what is wrong if that fails as well.
    return !isNotFoundError(error)
  }
  return true
}

/** Whether the note that a recording has become still has it. It may be in the trash, where it can be restored. */
async function isNoteKept({ cloud }: RestoreContext, { noteId, memoId }: RecordingTarget): Promise<boolean> {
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
  const published = audio.backup ?? audio.manifest?.publication?.receipt
  if (published && (await isNoteKept(context, published))) return published.noteId
  // Keeps the backup from being deleted. It is refused while the recording is being captured.
  const lease = unwrapVaultResult(await vault.locks.acquireBackupReader(audio.directory))

  async function restore() {
    const receipt = await ensureReceipt(vault, audio, durationMs)
    await uploadAudio(context, audio, receipt)
    // The backend may be late with a new note. That of an earlier attempt has been deleted since.
    return { noteId: receipt.request.noteId, isKept: (await makeNote(context, receipt)) || receipt.isNew }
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

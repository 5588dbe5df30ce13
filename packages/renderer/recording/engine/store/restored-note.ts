import { z } from 'zod'
import { type RecordingManifestV1, recordingManifestSchema } from '#shared/recording-domain/recording-manifest'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingTarget } from '#shared/recording-domain/storage/pcm-header'
import type { RecordingVaultClient } from '../../vault/vault-client'

/** Stored beside audio that was restored as a note: the note's identity, which every attempt shares. */
export const restoredReceiptSchema = z.object({
  byteLength: z.int().positive(),
  request: recordingManifestSchema.shape.finishRequest.unwrap(),
  /** When the backend first confirmed the note, by this machine's clock. */
  madeAtMs: z.int().optional(),
})

export type RestoredReceipt = z.output<typeof restoredReceiptSchema>

export const restoredReceiptKey = (target: 'audio' | 'backup') => ({ kind: 'restored-receipt', target }) as const

/** The note that was made of exactly this audio while the recording was interrupted. */
export async function findRestoredNote(
  vault: RecordingVaultClient,
  { recordingId, audio, format }: RecordingManifestV1,
): Promise<RecordingTarget | null> {
  const stored = await vault.readMeta(recordingId, restoredReceiptKey('audio'))
  const receipt = stored.ok && stored.value !== null ? parseJsonAs(restoredReceiptSchema, stored.value) : null
  if (receipt?.byteLength !== audio.sampleCount * sampleGridBytes(format.channels)) return null
  const { noteId, memoId } = receipt.request
  return { noteId, memoId }
}

/*
 * Describes the messages that windows exchange about recordings and checks unknown values against
 * that description. Each message carries its sender and owner, and a key outside its type makes it
 * invalid.
 */
import { z } from 'zod'
import { isSafeRecordingId, normalizeCustodyNoteId } from '../storage/vault-ids'

export const CUSTODY_INDEX_STORAGE_KEY = 'tessaloom.recording.custody-index:v1'
export const CUSTODY_BROADCAST_CHANNEL = 'tessaloom:recording:custody-obligations:v1'

/**
 * The schema and toDirtyMemoIds share this limit, so a list built by the function is never too
 * long for a message.
 */
const MAX_DIRTY_MEMO_IDS = 256

const envelope = { senderId: z.string().min(1), ownerKey: z.string().min(1) }
const recordingId = z.string().refine(isSafeRecordingId)
/**
 * An id that normalizing would change is rejected here, not corrected.
 */
const cloudId = z.string().refine((id) => normalizeCustodyNoteId(id) === id)

const messageSchema = z.union([
  z.strictObject({ type: z.enum(['index-updated', 'owner-reconciled', 'storage-mirror-degraded']), ...envelope }),
  z.strictObject({
    type: z.literal('manifest-committed'),
    ...envelope,
    recordingId,
    noteId: cloudId.nullable(),
    overlay: z.boolean(),
    startup: z.boolean(),
  }),
  z
    .strictObject({
      type: z.literal('writer-dirty'),
      ...envelope,
      recordingId,
      noteId: cloudId,
      titleDirty: z.boolean(),
      memoIds: z.array(cloudId).max(MAX_DIRTY_MEMO_IDS),
      baseRevision: z.int().nonnegative().optional(),
    })
    .refine(({ titleDirty, memoIds }) => titleDirty || memoIds.length > 0),
])

/** What windows tell each other about the recordings that they hold. */
export type LocalCustodyBroadcastMessage = z.output<typeof messageSchema>

export function isLocalCustodyBroadcastMessage(value: unknown): value is LocalCustodyBroadcastMessage {
  return messageSchema.safeParse(value).success
}

/** Memo ids as a message carries them: normalized, distinct, sorted and limited in number. */
export function toDirtyMemoIds(memoIds: Iterable<string>): string[] {
  // An id that normalizes to null becomes an empty array, which flatMap drops.
  const normalized = [...memoIds].flatMap((id) => normalizeCustodyNoteId(id) ?? [])
  // The cut comes after sorting, so of 300 distinct ids the same 256 remain whatever their order
  // in the input.
  return [...new Set(normalized)].sort().slice(0, MAX_DIRTY_MEMO_IDS)
}

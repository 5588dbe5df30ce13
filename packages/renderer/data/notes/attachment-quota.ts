import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import type { DeleteHandle, Note } from './model/note'
import { firstText } from './model/stored-json'

export interface PendingUpload {
  readonly status: string
  readonly fileId?: string | null
}

export type UploadDecision<File> =
  | { readonly kind: 'accept' | 'skip-limit'; readonly file: File }
  | { readonly kind: 'invalid'; readonly file: File; readonly error: string }

export type UploadPlan<File> =
  { readonly kind: 'at-limit' } | { readonly kind: 'planned'; readonly decisions: UploadDecision<File>[] }

/** One key for each thing that takes one of the note's places. Links, locations and marker images take none. */
export function collectAttachmentKeys(note: Note | null | undefined): Set<string> {
  if (!note) return new Set()
  const { images, files, cards } = note.attachments
  const linkAudioIds = new Set(cards.map((card) => (card.kind === 'web' ? card.audioId : undefined)))
  return new Set([
    ...images.filter((image) => !image.markerOccurrence).map((image) => keyOf(image, `image:${image.id}`)),
    ...files.map((file) => keyOf(file, `file:${file.id}`)),
    ...cards.flatMap((card) => {
      if (card.kind === 'file') return keyOf(card, `file:${card.id}`)
      return card.kind === 'record' ? keyOf(card, `audio:${card.audioId}`) : []
    }),
    ...note.audioNotes.filter(({ id }) => !linkAudioIds.has(id)).map((audio) => keyOf(audio, `audio:${audio.id}`)),
  ])
}

export function countOccupiedAttachments(note: Note | null | undefined, pending: readonly PendingUpload[]): number {
  const keys = collectAttachmentKeys(note)
  const coming = pending.filter(
    ({ status, fileId }) => status !== 'failed' && status !== 'cancelled' && !keys.has(`fid:${fileId?.trim() ?? ''}`),
  )
  return keys.size + coming.length
}

/** Decides on a batch of new files in their order. An invalid file takes no place. */
export function planAttachmentUpload<File>({
  limit = MAX_ATTACHMENTS,
  occupiedCount,
  files,
  validateFile,
}: {
  limit?: number
  occupiedCount: number
  files: readonly File[]
  validateFile?: (file: File) => string | null
}): UploadPlan<File> {
  if (occupiedCount >= limit) return { kind: 'at-limit' }
  let room = limit - occupiedCount
  const decisions = files.map((file): UploadDecision<File> => {
    const error = validateFile?.(file) ?? null
    if (error !== null) return { kind: 'invalid', file, error }
    room -= 1
    return { kind: room >= 0 ? 'accept' : 'skip-limit', file }
  })
  return { kind: 'planned', decisions }
}

function keyOf(item: { fileId?: string; deleteHandle: DeleteHandle | null }, localKey: string): string {
  const fileId = firstText(item.fileId, item.deleteHandle?.fileId)
  return fileId === undefined ? localKey : `fid:${fileId}`
}

import { adaptNoteDetail } from '#renderer/data/notes/model/adapt-note-detail'
import { mapNoteDto } from '#renderer/data/notes/model/map-note-dto'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import type { MemoDetail } from '#shared/backend-api/note-detail'
import type { FinishReceipt, FinishRequest } from '#shared/backend-api/recording'
import { normalizeCloudId } from '#shared/recording-domain/ids'
import type { PublicationCloud } from '../publication/publication-step'

type Call = Exclude<keyof PublicationCloud, 'inTurn' | 'announce'>

export type MemoryBackend = ReturnType<typeof createMemoryBackend>

export const refusal = (code: number) => new ApiBusinessError({ code }, '')

/** A backend with room for one note. Unlike the real one it would add a memo twice, so that a repeat shows. */
export function createMemoryBackend() {
  const note = { title: '', isTrashed: false, memos: [] as MemoDetail[], fileIds: [] as string[] }
  const backend = {
    note,
    receipt: null as FinishReceipt | null,
    uploadedIds: new Set<string>(),
    /** The calls that have taken effect. */
    calls: [] as Call[],
    /** These may throw: before a call takes effect, or instead of its reply. */
    before(_call: Call): void {},
    after(_call: Call): void {},
    openCloud,
  }

  function finish(request: FinishRequest): FinishReceipt {
    const { noteId, memoId, title, memos, attachments } = request
    const fileIds = attachments.map(({ fileId }) => fileId)
    if (![memoId, ...fileIds].every((id) => backend.uploadedIds.has(id))) throw refusal(API_CODE.notFound)
    Object.assign(note, {
      title,
      memos: [{ memoId, content: '' }, ...structuredClone(memos)],
      fileIds: [memoId, ...fileIds],
    })
    const facts = {
      snapshotDigest: 'digest',
      completedAt: Date.now(),
      longAudio: true,
      transcriptionDurationExceeded: false,
    }
    return { noteId, memoId, request, fileIds, audio: { fileId: memoId, channels: 1 }, ...facts }
  }

  function readNote(noteId: string) {
    const detail = { noteId, title: note.title, isTrashed: note.isTrashed, memoDetails: note.memos }
    const unread = { attachmentIndex: new Map(), memoVersions: new Map() }
    return { noteId, note: mapNoteDto(adaptNoteDetail(detail), {}), attachmentIds: new Set(note.fileIds), ...unread }
  }

  function upload(fileId: string): string {
    backend.uploadedIds.add(fileId)
    return fileId
  }

  function openCloud(signal: AbortSignal): PublicationCloud {
    async function answer<Result>(call: Call, run: () => Result): Promise<Result> {
      signal.throwIfAborted()
      backend.before(call)
      const result = run()
      backend.calls.push(call)
      backend.after(call)
      return result
    }
    return {
      uploadAudio: ({ fileId }) => answer('uploadAudio', () => upload(fileId)),
      uploadAsset: ({ assetId }) => answer('uploadAsset', () => upload(normalizeCloudId(assetId))),
      finish: (request) => answer('finish', () => (backend.receipt ??= finish(request))),
      readNote: (noteId) => answer('readNote', () => readNote(noteId)),
      editTitle: (_noteId, title) => answer('editTitle', () => void Object.assign(note, { title })),
      addMemo: ({ memoId, content }) => answer('addMemo', () => void note.memos.push({ memoId, content })),
      editMemo: (edit) =>
        answer(
          'editMemo',
          () => void Object.assign(note.memos.find(({ memoId }) => memoId === edit.memoId) ?? {}, edit),
        ),
      addAttachments: ({ fileParams }) =>
        answer('addAttachments', () => void note.fileIds.push(...fileParams.map(({ fileId }) => fileId))),
      deleteAttachments: ({ fileParams }) =>
        answer('deleteAttachments', () => {
          note.fileIds = note.fileIds.filter((id) => !fileParams.some(({ fileId }) => fileId === id))
        }),
      inTurn: (_noteId, _entityKey, write) => write(),
      announce() {},
    }
  }

  return backend
}

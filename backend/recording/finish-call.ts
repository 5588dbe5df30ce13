import { createHash } from 'node:crypto'
import { API_CODE } from '#shared/backend-api/codes'
import { type MarkerDetail, markerSchema } from '#shared/backend-api/note-detail'
import { type FileParam, TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { type FinishReceipt, type FinishRequest, finishRecording } from '#shared/backend-api/recording'
import { findHashtags, mergeTagLists } from '#shared/note-domain/hashtags'
import { readIdTime } from '#shared/recording-domain/ids'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { ApiRefusal, HttpRefusal } from '../http/refusals'
import type { NoteChanges } from '../notes/note-changes'
import { createStoredMemo, createStoredNote, type StoredAudio, type StoredNote } from '../notes/stored-note'
import type { Transcriptions } from './transcriptions'

const MAX_TRANSCRIPTION_MS = 6 * 3_600_000

function toMarker({ markerId, markerJson }: FinishRequest['markers'][number]): MarkerDetail {
  const marker = parseJsonAs(markerSchema, markerJson)
  if (marker === null) throw new HttpRefusal(400, 'body.markers: markerJson is not a marker')
  return { id: markerId, timestampSec: marker.timestampSec, text: marker.text ?? '', imageIds: marker.imageIds ?? [] }
}

function listFiles({ attachments }: FinishRequest, markers: readonly MarkerDetail[]): FileParam[] {
  return [
    ...attachments.map(({ fileId, fileType }): FileParam => ({ fileId, type: fileType })),
    ...markers.flatMap(({ imageIds = [] }) => imageIds.map((fileId): FileParam => ({ fileId, type: 'image' }))),
  ]
}

/** The request only says it in an id. Pauses, and a wait for the network, put it further back than the length does. */
function estimateStart({ memoId, durationMs, memos, markers, attachments }: FinishRequest, finishTime: number): number {
  const madeMeanwhile = [...markers, ...attachments].map(({ clientTs }) => clientTs)
  const latest = finishTime - durationMs
  return Math.min(readIdTime(memoId) ?? latest, latest, ...memos.map(({ createTime }) => createTime), ...madeMeanwhile)
}

function fillNote(account: Account, request: FinishRequest, audio: StoredAudio, files: FileParam[]): StoredNote {
  const { noteId, memoId, title, memos } = request
  const createTime = Date.now()
  const startTime = estimateStart(request, createTime)
  const note = account.data.notes[noteId] ?? createStoredNote(noteId, 'desktop', startTime)
  account.data.notes[noteId] = note
  note.title ||= title
  note.memos.push(
    { ...createStoredMemo(memoId, '', startTime), audio },
    ...memos.map((memo) => ({
      ...createStoredMemo(memo.memoId, memo.content, memo.updateTime),
      color: memo.color ?? null,
      // The request names none.
      tags: mergeTagLists(findHashtags(memo.content)),
    })),
  )
  note.attachments.push(
    ...[{ fileId: memoId, type: 'audio' as const }, ...files].map((file) => ({ ...file, createTime })),
  )
  return note
}

/** Without the request, whose texts are in the note and are deleted there. */
export type StoredReceipt = Omit<FinishReceipt, 'request'>

const digestOf = (request: FinishRequest) => createHash('sha256').update(JSON.stringify(request)).digest('hex')

export function addFinishCall({ routes }: BackendServices, changes: NoteChanges, transcriptions: Transcriptions): void {
  routes.answer(finishRecording, ({ account, body: request }) => {
    const { noteId, memoId, durationMs, channelLayout } = request
    const { finishReceipts, files: uploaded } = account.data
    const first = finishReceipts[memoId]
    const snapshotDigest = digestOf(request)
    if (first !== undefined) {
      return { ...first, request: first.snapshotDigest === snapshotDigest ? request : undefined }
    }

    const markers = request.markers.map(toMarker)
    const files = listFiles(request, markers)
    const fileIds = files.map(({ fileId }) => fileId)
    if (![memoId, ...fileIds].every((id) => id in uploaded)) throw new ApiRefusal(API_CODE.notFound, 'No such file')

    const transcriptionDurationExceeded = durationMs > MAX_TRANSCRIPTION_MS
    const length = { duration: durationMs / 1000, isLong: true, transcriptionDurationExceeded }
    const audio = { ...length, state: TRANSCRIPTION_STATE.pending, markers }
    const note = fillNote(account, request, audio, files)
    changes.touch(account, note)
    const receipt = {
      noteId,
      memoId,
      snapshotDigest,
      audio: { fileId: memoId, channels: channelLayout?.length === 2 ? 2 : 1 },
      fileIds,
      completedAt: Date.now(),
      longAudio: true,
      transcriptionDurationExceeded,
    } satisfies StoredReceipt
    finishReceipts[memoId] = receipt
    // Reads the receipt, which knows the channels.
    transcriptions.startAutomatically(account, { note, memoId, audio })
    return { ...receipt, request }
  })
}

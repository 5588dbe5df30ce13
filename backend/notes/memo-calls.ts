import { API_CODE } from '#shared/backend-api/codes'
import { markerSchema } from '#shared/backend-api/note-detail'
import * as api from '#shared/backend-api/notes'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { ApiRefusal, HttpRefusal, requireText } from '../http/refusals'
import { keepCorrections, type Transcriptions } from '../recording/transcriptions'
import type { NoteChanges } from './note-changes'
import { createStoredMemo, requireNote, type StoredMemo, type StoredNote } from './stored-note'

/** The calls for what a note holds: memos and attachments. */
export function addMemoCalls(
  { routes, files }: BackendServices,
  changes: NoteChanges,
  transcriptions: Transcriptions,
): void {
  /** Removing an audio file removes its memo, and the other way round. */
  function detach(account: Account, note: StoredNote, ids: string[]): void {
    files.removeWith(account, [ids, note.memos.filter(({ id }) => ids.includes(id))])
    note.memos = note.memos.filter(({ id }) => !ids.includes(id))
    note.attachments = note.attachments.filter(({ fileId }) => !ids.includes(fileId))
    changes.touch(account, note)
  }

  routes.answer(api.addMemo, ({ account, body: { noteId, memoId, content, source, ...fields } }) => {
    const note = requireNote(account, noteId)
    if (note.memos.some(({ id }) => id === memoId)) return
    note.memos.push({ ...createStoredMemo(memoId, content, Date.now()), ...fields })
    changes.touch(account, note)
  })

  routes.answer(api.editMemo, ({ account, body }) => {
    const { memoId, noteId, source, replaces, version, ...changed } = body
    const { modifiedSentences, translatedSentences, speakers, markers, ...fields } = changed
    const { note, memo } = requireMemo(account, memoId, noteId)
    if (version !== undefined && version !== memo.version) throw new ApiRefusal(API_CODE.textChanged)
    requireText(replaces, fields.content === undefined ? memo.originalContent : memo.content)
    if (memo.audio !== undefined) {
      const isNamedAnew = speakers !== undefined && speakers !== memo.audio.speakers
      const transcript = { modifiedSentences, translatedSentences, speakers, markers: markers && parseMarkers(markers) }
      Object.assign(memo.audio, Object.fromEntries(Object.entries(transcript).filter(([, value]) => value)))
      if (modifiedSentences) keepCorrections(memo.audio)
      // It tells who has said what.
      if (isNamedAnew && memo.audio.summary) memo.audio.isSummaryOld = true
    }
    Object.assign(memo, fields, { version: memo.version + 1, editTime: timeOfEdit(memo) })
    changes.touch(account, note)
  })

  routes.answer(api.deleteMemo, ({ account, body: { noteId, memoId } }) => {
    const note = account.data.notes[noteId]
    if (note?.memos.some(({ id }) => id === memoId)) detach(account, note, [memoId])
  })

  routes.answer(api.addAttachments, ({ account, body: { noteId, fileParams } }) => {
    const note = requireNote(account, noteId)
    const added = new Map(fileParams.map((param) => [param.fileId, param]))
    for (const { fileId } of note.attachments) added.delete(fileId)
    if (added.size === 0) return
    if (![...added.keys()].every((fileId) => fileId in account.data.files)) {
      throw new ApiRefusal(API_CODE.notFound, 'No such file')
    }
    const pictures = picturesOfMarkers(note)
    const places = note.attachments.filter(({ fileId }) => !pictures.includes(fileId)).length + added.size
    if (places > MAX_ATTACHMENTS) throw new ApiRefusal(API_CODE.tooLarge, 'Too many files')
    const createTime = Date.now()
    for (const param of added.values()) {
      note.attachments.push({ ...param, createTime })
      if (param.type !== 'audio') continue
      const audio = { state: api.TRANSCRIPTION_STATE.pending, isLong: true }
      note.memos.push({ ...createStoredMemo(param.fileId, '', createTime), title: param.title, audio })
      transcriptions.startAutomatically(account, { note, memoId: param.fileId, audio })
    }
    changes.touch(account, note)
  })

  routes.answer(api.deleteAttachments, ({ account, body: { noteId, fileParams } }) => {
    const note = account.data.notes[noteId]
    const fileIds = fileParams.map(({ fileId }) => fileId)
    if (note?.attachments.some(({ fileId }) => fileIds.includes(fileId))) detach(account, note, fileIds)
  })
}

/** They are attached to the note, but take none of its places. */
const picturesOfMarkers = ({ memos }: StoredNote): string[] =>
  memos.flatMap(({ audio }) => audio?.markers?.flatMap(({ imageIds = [] }) => imageIds) ?? [])

/** Pages show a memo's time as the date of its recording, which stays when something is written beside it. */
export const timeOfEdit = ({ audio, editTime }: StoredMemo) => (audio === undefined ? Date.now() : editTime)

export function requireMemo(account: Account, memoId: string, noteId?: string): { note: StoredNote; memo: StoredMemo } {
  for (const note of noteId === undefined ? Object.values(account.data.notes) : [requireNote(account, noteId)]) {
    const memo = note.memos.find(({ id }) => id === memoId)
    if (memo !== undefined) return { note, memo }
  }
  throw new ApiRefusal(API_CODE.notFound, 'No such memo')
}

function parseMarkers(json: string) {
  const markers = parseJsonAs(markerSchema.array(), json)
  if (markers === null) throw new HttpRefusal(400, 'body.markers: not a JSON list of markers')
  return markers
}

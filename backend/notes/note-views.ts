import type { DocumentDetail, MemoDetail, NoteDetail } from '#shared/backend-api/note-detail'
import { type NoteRecord, TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { fileExtensionOf } from '#shared/files/file-kind'
import { cutText } from '#shared/text/cut-text'
import type { Account } from '../account/account-store'
import type { FileStore } from '../files/file-store'
import { mergeSentences } from '../recording/transcribe-file'
import { canCompleteMemo } from './memo-completion'
import { withoutPictureBytes } from './note-text'
import { audioOf, recordingLengthOf, type StoredMemo, type StoredNote, tagsOf } from './stored-note'
import { speakerContactIdsOf } from './stored-speech'

const EXCERPT_LENGTH = 300
/** A note with several recordings shows the first of these states that one of them has. */
const OPEN_STATES = [TRANSCRIPTION_STATE.transcribing, TRANSCRIPTION_STATE.pending, TRANSCRIPTION_STATE.failed]

const excerptOf = (text = '') => cutText(withoutPictureBytes(text), EXCERPT_LENGTH)
const toIso = (time: number) => new Date(time).toISOString()

export function toNoteRecord(files: FileStore, account: Account, note: StoredNote, displayTime: number): NoteRecord {
  const { id, title, source, isPinned, isArchived, isTrashed, parentId } = note
  const audio = audioOf(note)
  const texts = [note.content, ...note.memos.map((memo) => memo.content || memo.audio?.summary || memo.audio?.text)]
  const coverIds = [
    ...note.attachments.filter(({ type }) => type === 'image').map(({ fileId }) => fileId),
    ...note.links.flatMap((link) => link.image_list ?? []),
  ]
  return {
    id,
    title,
    summary: note.summary || excerptOf(texts.find((text) => text?.trim())),
    content: excerptOf(note.content),
    type: 'note',
    state: stateOf(note),
    source,
    isPinned,
    isArchived,
    isTrashed,
    tags: tagsOf(note),
    parentId,
    folderName: folderNameOf(account, note),
    coverUrls: coverIds.map((fileId) => files.coverUrlOf(account, fileId)),
    audioDuration: recordingLengthOf(note),
    isLongVoice: audio?.isLong === true,
    displayTime: toIso(displayTime),
  }
}

export function toNoteDetail(files: FileStore, account: Account, note: StoredNote): NoteDetail {
  const { title, summary, content, source, isPinned, isTrashed } = note
  const urlOf = (fileId: string) => files.steadyUrlOf(account, fileId)
  const attachments = note.attachments.flatMap(({ fileId: id, createTime, ...attachment }) => {
    const file = account.data.files[id]
    if (file === undefined) return []
    const { name, mimeType, size: fileSize } = file
    const fileExt = fileExtensionOf(name)
    return { ...attachment, id, url: urlOf(id), name, mimeType, fileSize, fileExt, createTime: toIso(createTime) }
  })
  const documents = attachments
    .filter(({ type }) => type === 'document')
    .map(({ id, fileSize, ...document }): DocumentDetail => ({ ...document, documentId: id, type: 'file' }))
  const speakerIds = speakerContactIdsOf(note)

  return {
    noteId: note.id,
    title,
    summary,
    content,
    type: 'note',
    source,
    state: stateOf(note),
    tags: tagsOf(note),
    isPinned,
    isTrashed,
    createTime: toIso(note.createTime),
    updateTime: toIso(note.updateTime),
    parentId: note.parentId ?? undefined,
    folderId: note.parentId ?? undefined,
    folderName: folderNameOf(account, note),
    contacts: account.data.contacts
      .filter(({ contactId }) => speakerIds.has(contactId))
      .map(({ contactId, name }) => ({ contactId, name })),
    memoDetails: note.memos.map((memo) => toMemoDetail(account, memo, urlOf)),
    audioDetails: [],
    linkDetails: note.links.map((link) => ({ ...link, image_list: link.image_list?.map(urlOf) })),
    attachmentDetails: attachments,
    imageDetails: attachments.filter(({ type }) => type === 'image').map(({ id, url }) => ({ id, fileUrl: url })),
    documentDetails: [...documents, ...note.locations],
    chatDetails: [],
  }
}

function toMemoDetail(
  { data }: Account,
  { id, audio, color, editTime, ...memo }: StoredMemo,
  urlOf: (id: string) => string,
): MemoDetail {
  // An earlier transcript stays until the new one is complete.
  const soFar = audio?.text ? undefined : data.audioTasks[id]?.soFar
  const markers = audio?.markers?.map((marker) => ({ ...marker, file_urls: marker.imageIds?.map(urlOf) }))
  return {
    ...memo,
    ...(audio && { ...audio, markers, url: urlOf(id) }),
    ...(soFar && { sentences: mergeSentences(soFar) }),
    memoId: id,
    canAiComplete: canCompleteMemo({ audio, content: memo.content }),
    color: color ?? undefined,
    editTime: toIso(editTime),
  }
}

function stateOf({ memos }: StoredNote): number {
  return OPEN_STATES.find((state) => memos.some(({ audio }) => audio?.state === state)) ?? TRANSCRIPTION_STATE.done
}

function folderNameOf({ data }: Account, { parentId }: StoredNote): string | undefined {
  return data.topics.find(({ id }) => id === parentId)?.name
}

import { z } from 'zod'
import { defineCall } from './call'
import { lenientFlag as flag, lenient, lenientList, lenientNumber as number, lenientText as text } from './lenient'

// Notes are written by several generations of clients: fields go by more than one name, and any may be missing.

const numeric = lenient(z.union([z.number(), z.string().regex(/^\d+$/).transform(Number)]))
const texts = lenientList(z.string())
/** A list or a record, as a value or as JSON text. */
const json = z.unknown().optional()

export const markerSchema = z.object({
  id: text,
  timestampSec: number,
  text,
  imageIds: texts,
  file_urls: texts,
  fileUrls: texts,
  file_url: text,
  fileUrl: text,
})
export type MarkerDetail = z.infer<typeof markerSchema>

/** What every item that can carry audio has. */
const speechSchema = z.object({
  text,
  summary: text,
  /** In seconds. */
  duration: number,
  isLong: flag,
  audioContentType: text,
  url: text,
  sentences: lenient(z.array(z.unknown())),
  modifiedSentences: json,
  translatedSentences: json,
  /** Speaker to contact id; "0" is the user. */
  speakers: json,
  markers: lenientList(markerSchema),
  transcriptionDurationExceeded: flag,
})
export type SpeechDetail = z.infer<typeof speechSchema>

const memoSchema = speechSchema.extend({
  memoId: text,
  content: text,
  originalContent: text,
  version: number,
  state: number,
  color: text,
  tags: texts,
  title: text,
  name: text,
  editTime: text,
  canAiComplete: flag,
})
export type MemoDetail = z.infer<typeof memoSchema>

const audioSchema = speechSchema.extend({ audioId: text, createTime: text })
export type AudioDetail = z.infer<typeof audioSchema>

const linkSchema = audioSchema.extend({
  link: text,
  title: text,
  name: text,
  author: text,
  /** JSON text with what was read from the page. */
  reader: text,
  type: text,
  state: number,
  playPosition: number,
  /** URLs or file ids. */
  image_list: texts,
})
export type LinkDetail = z.infer<typeof linkSchema>

const attachmentSchema = z.object({
  id: text,
  fileId: text,
  file_id: text,
  documentId: text,
  document_id: text,
  type: text,
  url: text,
  fileUrl: text,
  file_url: text,
  fileExt: text,
  file_ext: text,
  mimeType: text,
  mime_type: text,
  fileSize: numeric,
  file_size: numeric,
  name: text,
  title: text,
  createTime: text,
})
export type AttachmentDetail = z.infer<typeof attachmentSchema>

const documentSchema = z.object({
  documentId: text,
  fileId: text,
  /** "file" or "location". */
  type: text,
  name: text,
  title: text,
  author: text,
  summary: text,
  url: text,
  fileExt: text,
  mimeType: text,
  createTime: text,
  metadata: json,
})
export type DocumentDetail = z.infer<typeof documentSchema>

const queries = lenientList(z.union([z.string(), z.object({ query: z.string() }).transform(({ query }) => query)]))

export const noteDetailSchema = z.object({
  noteId: text,
  title: text,
  summary: text,
  content: text,
  type: text,
  source: text,
  state: number,
  tags: texts,
  isPinned: flag,
  isTrashed: flag,
  createTime: text,
  updateTime: text,
  parentId: text,
  folderId: text,
  folderName: text,
  queries,
  query_items: queries,
  noteFields: lenient(z.object({ metaData: json })),
  contacts: lenientList(z.object({ contactId: z.string(), name: z.string(), photo: text })),
  memoDetails: lenientList(memoSchema),
  audioDetails: lenientList(audioSchema),
  linkDetails: lenientList(linkSchema),
  /** Every attached file, in the order of attaching. */
  attachmentDetails: lenientList(attachmentSchema),
  imageDetails: lenientList(z.object({ id: text, fileUrl: text })),
  documentDetails: lenientList(documentSchema),
  chatDetails: lenientList(z.object({ id: text, type: text, title: text, content: text, createTime: text })),
})
export type NoteDetail = z.infer<typeof noteDetailSchema>

/** A missing note is refused with `API_CODE.noteNotFound`. */
export const getNoteDetail = defineCall({
  method: 'GET',
  path: '/note/detail/{noteId}',
  reply: noteDetailSchema.nullish(),
})

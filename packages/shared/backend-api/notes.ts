import { z } from 'zod'
import { defineCall, noData, replaces } from './call'
import { lenientNumber, lenientText } from './lenient'

/** Of a recording. A note without one is `done`. */
export const TRANSCRIPTION_STATE = { pending: 0, transcribing: 1, done: 2, failed: 3 } as const

/** The orders of a list: last edited first, last created first, by title. */
export const NOTE_SORT_MODE = { edited: 1, created: 2, title: 4 } as const
export type NoteSortMode = (typeof NOTE_SORT_MODE)[keyof typeof NOTE_SORT_MODE]

/** The `parentId` that takes a note out of its folder. */
export const REMOVE_FROM_FOLDER = '__remove__'

const text = z.string().catch('')
const flag = z.boolean().catch(false)
const texts = z.array(z.string()).catch([])

/** One row of a list. Only the id is required. */
export const noteRecordSchema = z.object({
  id: z.string(),
  title: text,
  /** Markdown. */
  summary: text,
  content: text,
  /** The text around the words that a search has found. */
  excerpt: lenientText,
  /** "note" or "askAI". */
  type: z.string().catch('note'),
  state: z.number().catch(TRANSCRIPTION_STATE.done),
  source: text,
  isPinned: flag,
  isArchived: flag,
  isTrashed: flag,
  tags: texts,
  parentId: z.string().nullable().catch(null),
  folderName: lenientText,
  coverUrls: texts,
  /** In seconds. */
  audioDuration: lenientNumber,
  isLongVoice: flag,
  /** The time that the list is sorted by. */
  displayTime: text,
})
export type NoteRecord = z.infer<typeof noteRecordSchema>

const records = z
  .array(noteRecordSchema)
  .nullish()
  .transform((list) => list ?? [])

export const listNotes = defineCall({
  method: 'POST',
  path: '/note/page',
  body: z.strictObject({
    /** The first page is 1. */
    page: z.int().positive(),
    sortMode: z.enum(NOTE_SORT_MODE).optional(),
    topicId: z.string().optional(),
    tag: z.string().optional(),
    deleted: z.boolean().optional(),
    unfiled: z.boolean().optional(),
    archived: z.boolean().optional(),
  }),
  reply: z.object({ records, current: z.number(), pages: z.number() }),
})

export const searchNotes = defineCall({
  method: 'POST',
  path: '/note/keyword/page',
  body: z.strictObject({
    keyword: z.string().trim().min(1),
    type: z.literal('note'),
    page: z.int().positive(),
    size: z.int().positive().optional(),
  }),
  reply: z.object({ records, current: z.number(), size: z.number(), total: z.number() }),
})

/** Returns the note's id. Adding it again changes nothing. */
export const addNote = defineCall({
  method: 'POST',
  path: '/note/add',
  body: z.strictObject({
    noteId: z.string(),
    source: z.string(),
    type: z.literal('note'),
    title: z.string().optional(),
  }),
  reply: z.string(),
})

const noteIds = z.array(z.string())
const placement = { parentId: z.string().optional(), tags: z.array(z.string()).optional() }

/** `tags` replace those of a single note, and are added to those of several. */
export const editNote = defineCall({
  method: 'POST',
  path: '/note/edit',
  body: z.union([
    z.strictObject({
      noteId: z.string(),
      source: z.string().optional(),
      title: z.string().optional(),
      content: z.string().optional(),
      summary: z.string().optional(),
      isPinned: z.boolean().optional(),
      replaces,
      ...placement,
    }),
    z.strictObject({ noteIds, ...placement }),
  ]),
  reply: noData,
})

/** `toTrash` false restores. */
export const trashNotes = defineCall({
  method: 'POST',
  path: '/note/trash',
  body: z.strictObject({ noteIds, toTrash: z.boolean() }),
  reply: noData,
})

export const deleteNotes = defineCall({
  method: 'POST',
  path: '/note/delete',
  body: z.strictObject({ noteIds }),
  reply: noData,
})

export const clearTrash = defineCall({ method: 'POST', path: '/note/trash/clear', reply: noData })

export const addMemo = defineCall({
  method: 'POST',
  path: '/note/memo/add',
  body: z.strictObject({
    noteId: z.string(),
    memoId: z.string(),
    content: z.string(),
    source: z.string(),
    color: z.string().nullable(),
    title: z.string().optional(),
    tags: z.array(z.string()).optional(),
  }),
  reply: noData,
})

/** Only the fields that are sent change. */
export const editMemo = defineCall({
  method: 'POST',
  path: '/note/memo/edit',
  body: z.strictObject({
    memoId: z.string(),
    noteId: z.string().optional(),
    source: z.string(),
    content: z.string().optional(),
    originalContent: z.string().optional(),
    replaces,
    title: z.string().optional(),
    color: z.string().nullish(),
    tags: z.array(z.string()).optional(),
    /** The version that is to change. Any other is kept, with `textChanged`. */
    version: z.number().optional(),
    // These four are JSON text.
    modifiedSentences: z.string().optional(),
    translatedSentences: z.string().optional(),
    speakers: z.string().optional(),
    markers: z.string().optional(),
  }),
  reply: noData,
})

/** Deletes the memo's audio, too. */
export const deleteMemo = defineCall({
  method: 'POST',
  path: '/note/memo/delete',
  body: z.strictObject({ memoId: z.string(), noteId: z.string() }),
  reply: noData,
})

const fileParamSchema = z.strictObject({
  fileId: z.string(),
  type: z.enum(['image', 'audio', 'document']),
  title: z.string().optional(),
  author: z.string().optional(),
  summary: z.string().optional(),
})
export type FileParam = z.infer<typeof fileParamSchema>

/** An audio file becomes a memo whose id is the file's id. */
export const addAttachments = defineCall({
  method: 'POST',
  path: '/note/attachment/add',
  body: z.strictObject({ noteId: z.string(), source: z.string(), fileParams: z.array(fileParamSchema) }),
  reply: noData,
})

export const deleteAttachments = defineCall({
  method: 'POST',
  path: '/note/attachment/delete',
  body: z.strictObject({
    noteId: z.string(),
    fileParams: z.array(z.strictObject({ fileId: z.string(), type: z.string().optional() })),
  }),
  reply: noData,
})

/** Includes the tags of memos. */
export const listNoteTags = defineCall({ method: 'GET', path: '/note/tags', reply: z.array(z.string()).nullish() })

/** Takes the tag off every note, or moves these notes to the trash. */
export const deleteNoteTag = defineCall({
  method: 'POST',
  path: '/note/tag/delete',
  body: z.strictObject({ tag: z.string(), trashNotes: z.boolean() }),
  reply: noData,
})

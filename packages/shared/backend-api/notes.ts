import { z } from 'zod'
import { defineCall } from './call'

const noteRecordSchema = z.object({
  id: z.string(),
  title: z.string(),
  summary: z.string(),
  content: z.string(),
  type: z.enum(['note', 'askAI']),
  /** Of its recording: pending, transcribing, done, failed. A plain note is done. */
  state: z.literal([0, 1, 2, 3]),
  source: z.string(),
  isPinned: z.boolean(),
  isArchived: z.boolean(),
  isTrashed: z.boolean(),
  tags: z.array(z.string()),
  parentId: z.string().nullable(),
  folderName: z.string().optional(),
  coverUrls: z.array(z.string()),
  /** In seconds. */
  audioDuration: z.number().optional(),
  isLongVoice: z.boolean(),
  displayTime: z.iso.datetime(),
})
export type NoteRecord = z.infer<typeof noteRecordSchema>

/** The orders of a list: last edited first, last created first, by title. */
export const NOTE_SORT_MODE = { edited: 1, created: 2, title: 4 } as const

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
  reply: z.object({ records: z.array(noteRecordSchema), current: z.number(), pages: z.number() }),
})

/** Answers the note's id. Adding it once more changes nothing. */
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

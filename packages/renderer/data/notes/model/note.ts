import { z } from 'zod'
import type { CoordinateSystem } from '#shared/note-domain/coordinates'

const text = z.string()
const optionalText = text.nullable()

/** What the backend needs to detach a file. An item without one cannot be deleted by itself. */
const deleteHandleSchema = z.object({ fileId: text, type: text.optional() })
export type DeleteHandle = z.infer<typeof deleteHandleSchema>

const attached = { attachmentOrder: z.number().optional(), deleteHandle: deleteHandleSchema.nullable() }

const metaSchema = z.object({
  title: text,
  summary: text,
  createTime: text,
  updateTime: text,
  source: optionalText,
  color: optionalText,
  tags: z.array(text),
  type: optionalText,
  state: z.number().nullable(),
  isPinned: z.boolean(),
  isTrashed: z.boolean(),
  parentId: optionalText,
  folderName: optionalText,
})
export type NoteMeta = z.infer<typeof metaSchema>

const markerSchema = z.object({
  id: text,
  timestampSec: z.number(),
  text,
  imageIds: z.array(text),
  file_urls: z.array(text),
  images: z.array(z.object({ id: text, url: text, fileId: text.optional() })),
})
export type NoteMarker = z.infer<typeof markerSchema>

const sentenceSchema = z.object({
  id: text,
  speakerId: text,
  text,
  startMs: z.number(),
  endMs: z.number(),
  startSeconds: z.number(),
  endSeconds: z.number(),
})
export type TranscriptSentence = z.infer<typeof sentenceSchema>

const translatedSentenceSchema = z.object({
  startMs: z.number(),
  endMs: z.number(),
  text,
  language: optionalText,
  /** True when the user wrote it. False when its sentence was corrected since, and is to be translated again. */
  isOwn: z.boolean().optional(),
})
export type TranslatedSentence = z.infer<typeof translatedSentenceSchema>

const audioSchema = z.object({
  id: text,
  name: text,
  title: optionalText,
  text,
  summary: text,
  createTime: text,
  /** In seconds. */
  duration: z.number(),
  isLong: z.boolean(),
  contentType: optionalText,
  fileUrl: text,
  playPosition: z.number(),
  markers: z.array(markerSchema),
  rawSentences: z.array(z.unknown()),
  sentences: z.array(sentenceSchema),
  /** The user's corrections, as stored. Null when they cannot be read. */
  modifiedSentences: z.array(z.unknown()).nullable(),
  rawTranslatedSentences: z.array(z.unknown()),
  translatedSentences: z.array(translatedSentenceSchema),
  /** Speaker id to name. */
  speakerMap: z.record(text, text),
  /** Speaker id to contact id. */
  speakerContactMap: z.record(text, text),
  transcriptionState: z.number().nullable(),
  transcriptionDurationExceeded: z.boolean(),
  transcriptionSourceId: optionalText,
  transcriptionSourceType: z.enum(['memo', 'link']).nullable(),
  memoVersion: z.number().nullable(),
  ...attached,
})
export type NoteAudio = z.infer<typeof audioSchema>

const memoSchema = z.object({
  id: text,
  title: optionalText,
  summary: optionalText,
  content: text,
  /** The backend's field that `content` was read from. */
  contentSource: z.enum(['content', 'originalContent']).optional(),
  createdAt: text,
  color: optionalText,
  tags: z.array(text),
  audio: audioSchema.nullable(),
  state: z.number().nullable(),
  canAiComplete: z.boolean(),
})
export type NoteMemo = z.infer<typeof memoSchema>

const chatCardSchema = z.object({ id: text, title: optionalText, content: text, createdAt: text })

const imageSchema = z.object({
  id: text,
  url: text,
  createdAt: text,
  fileId: text.optional(),
  /** Present on an image that belongs to a marker of a recording. */
  markerOccurrence: z
    .object({
      sourceId: text,
      anchor: text,
      imageId: text,
      ambiguous: z.boolean(),
      legacyMarkerIndex: z.number().optional(),
    })
    .optional(),
  ...attached,
})
export type NoteImage = z.infer<typeof imageSchema>

const fileSchema = z.object({
  id: text,
  url: text,
  createdAt: text,
  fileExt: optionalText,
  mimeType: optionalText,
  name: text.optional(),
  documentTitle: text.optional(),
  author: text.optional(),
  summary: text.optional(),
  ...attached,
})
export type NoteFile = z.infer<typeof fileSchema>

/** The part of a note that is read from the backend; cards and timeline are derived from it. */
export const storedNoteSchema = z.object({
  meta: metaSchema,
  content: text,
  queries: z.array(text),
  audioNotes: z.array(audioSchema),
  memos: z.array(memoSchema),
  chat: z.array(chatCardSchema),
  attachments: z.object({ images: z.array(imageSchema), files: z.array(fileSchema) }),
})
export type StoredNote = z.infer<typeof storedNoteSchema>

interface Card {
  readonly id: string
  readonly title: string
  readonly createdAt: string
  readonly deleteHandle: DeleteHandle | null
  readonly attachmentOrder?: number
}

export type TranscriptionPhase = 'pending' | 'transcribing' | 'failed'

export interface RecordCard extends Card {
  readonly kind: 'record'
  readonly audioId: string
  /** In seconds. Cards hold no formatted text, since the cache outlives a change of language. */
  readonly duration: number
  readonly transcriptionPhase: TranscriptionPhase | null
}

export interface WebCard extends Card {
  readonly kind: 'web'
  readonly summary: string
  readonly audioId?: string
  readonly author: string | null
  readonly url: string
  readonly coverUrl: string | null
  readonly siteName: string | null
  readonly sourceLabel: string
}

export interface LocationCard extends Card {
  readonly kind: 'location'
  readonly address: string | null
  readonly latitude: number | null
  readonly longitude: number | null
  readonly coordinateSystem: CoordinateSystem | null
  readonly coverUrl: string | null
}

export interface FileCard extends Card {
  readonly kind: 'file'
  /** A short type label, such as "PDF". */
  readonly meta: string
  readonly url: string
  readonly fileExt: string | null
  readonly mimeType: string | null
  readonly documentTitle?: string
  readonly author?: string
  readonly summary?: string
}

export type AttachmentCard = RecordCard | WebCard | LocationCard | FileCard

/** The id of the timeline entry that shows the note's own body. */
export const NOTE_CONTENT_ENTRY_ID = 'note-content'

export interface TimelineEntry {
  readonly id: string
  readonly content: string
  readonly editedAt: string
  readonly hasAudio: boolean
  readonly audio: NoteAudio | null
  readonly color: string | null
  readonly editTarget?: 'noteContent'
}

/** Shared through the query cache: replace it, never change it in place. */
export interface Note extends StoredNote {
  readonly attachments: StoredNote['attachments'] & { readonly cards: AttachmentCard[] }
  readonly timeline: TimelineEntry[]
}

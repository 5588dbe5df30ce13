import { API_CODE } from '#shared/backend-api/codes'
import type { DocumentDetail, LinkDetail, SpeechDetail } from '#shared/backend-api/note-detail'
import type { FileParam } from '#shared/backend-api/notes'
import type { Topic } from '#shared/backend-api/topics'
import { comparableTag, mergeTagLists } from '#shared/note-domain/hashtags'
import type { Account } from '../account/account-store'
import { ApiRefusal } from '../http/refusals'

/** The file of a memo's audio has the memo's id. */
export interface StoredAudio extends Omit<SpeechDetail, 'url'> {
  state: number
  /** Its transcript was corrected, or its speakers were named, since. */
  isSummaryOld?: boolean
}

export interface StoredMemo {
  readonly id: string
  content: string
  originalContent?: string
  title?: string
  color: string | null
  tags: string[]
  version: number
  /** Epoch milliseconds, like all stored times. */
  editTime: number
  audio?: StoredAudio
}

export interface StoredNote {
  readonly id: string
  readonly source: string
  readonly createTime: number
  updateTime: number
  title: string
  summary: string
  content: string
  isPinned: boolean
  isArchived: boolean
  isTrashed: boolean
  /** When it was moved to the trash. */
  trashTime?: number
  /** The note's own; `tagsOf` adds those of its memos. */
  tags: string[]
  parentId: string | null
  memos: StoredMemo[]
  attachments: (FileParam & { readonly createTime: number })[]
  /** Their `image_list` holds file ids. */
  links: LinkDetail[]
  locations: DocumentDetail[]
}

export function createStoredNote(id: string, source: string, createTime: number): StoredNote {
  return {
    id,
    source,
    createTime,
    updateTime: createTime,
    title: '',
    summary: '',
    content: '',
    isPinned: false,
    isArchived: false,
    isTrashed: false,
    tags: [],
    parentId: null,
    memos: [],
    attachments: [],
    links: [],
    locations: [],
  }
}

export function createStoredMemo(id: string, content: string, editTime: number): StoredMemo {
  return { id, content, color: null, tags: [], version: 1, editTime }
}

export function requireNote({ data }: Account, noteId: string): StoredNote {
  const note = data.notes[noteId]
  if (note === undefined) throw new ApiRefusal(API_CODE.noteNotFound, 'No such note')
  return note
}

export function audioOf({ memos }: StoredNote): StoredAudio | undefined {
  return memos.find(({ audio }) => audio)?.audio
}

/** An untitled note is called after the length of its first recording. A sound that was a file has its own name. */
export function recordingLengthOf({ memos }: StoredNote): number | undefined {
  const first = memos.find(({ audio }) => audio)
  return first?.title ? undefined : first?.audio?.duration
}

/** Those that can hold text. */
export const documentsOf = ({ attachments }: StoredNote) => attachments.filter(({ type }) => type === 'document')

export function tagsOf(note: StoredNote): string[] {
  return mergeTagLists(note.tags, ...note.memos.map((memo) => memo.tags))
}

export const isInTopic = (note: StoredNote, { id, type, tags }: Topic): boolean =>
  type === 'smart' ? tags.some((tag) => hasTag(note, tag)) : note.parentId === id

export function hasTag(note: StoredNote, tag: string): boolean {
  return tagsOf(note).some((other) => comparableTag(other) === comparableTag(tag))
}

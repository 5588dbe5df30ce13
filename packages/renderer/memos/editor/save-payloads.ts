import type { MemoValue } from '#renderer/data/drafts/note-draft'
import type { NoteMemo } from '#renderer/data/notes/model/note'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { findHashtags, mergeTagLists } from '#shared/note-domain/hashtags'

type TaggedText = Pick<NoteMemo, 'content' | 'tags'>

export function deriveMemoTags(content: string): string[] {
  return mergeTagLists(findHashtags(content))
}

/** A memo also has tags that are not hashtags of its text. An edit keeps those. */
export function tagsAfterEdit(memo: TaggedText | undefined, content: string): string[] {
  const hashtags = new Set(deriveMemoTags(memo?.content ?? '').map((tag) => tag.toLowerCase()))
  const others = mergeTagLists(memo?.tags).filter((tag) => !hashtags.has(tag.toLowerCase()))
  return mergeTagLists(others, deriveMemoTags(content))
}

/** The text goes back into the field that it was read from. */
export function memoContentFields(memo: Pick<NoteMemo, 'contentSource' | 'state'> | undefined, content: string) {
  if (memo?.contentSource === 'originalContent') return { originalContent: content }
  // Otherwise an emptied memo would show its original text again.
  if (memo?.state === TRANSCRIPTION_STATE.pending && content.trim() === '') return { content, originalContent: content }
  return { content }
}

interface MemoWrite {
  readonly noteId: string
  readonly memoId: string
  readonly source: string
}

export function memoCreatePayload(write: MemoWrite, { content, color }: MemoValue) {
  return { ...write, content, color, tags: deriveMemoTags(content) }
}

export function memoEditPayload(write: MemoWrite, { content, color }: MemoValue, memo: NoteMemo | undefined) {
  return { ...write, ...memoContentFields(memo, content), color, tags: tagsAfterEdit(memo, content) }
}

import { createTagPattern, mergeTagLists } from '#renderer/editor/memo-format'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { MemoValue } from '../drafts/note-draft'
import type { NoteMemo } from '../repository/model/note'

type EditedMemo = Pick<NoteMemo, 'contentSource' | 'state'>

const CODE = /```[\s\S]*?(?:```|$)|`[^`\n]*`/g

/** The hashtags of a memo's text, outside its code. */
export function deriveMemoTags(content: string): string[] {
  return mergeTagLists([...content.replace(CODE, ' ').matchAll(createTagPattern())].map(([, , tag = '']) => tag))
}

/** The text goes back into the field that it was read from. */
export function memoContentFields(memo: EditedMemo | undefined, content: string) {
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

export function memoEditPayload(write: MemoWrite, { content, color }: MemoValue, memo: EditedMemo | undefined) {
  return { ...write, ...memoContentFields(memo, content), color, tags: deriveMemoTags(content) }
}

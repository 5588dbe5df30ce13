/*
 * Sorts topics into sections and works out the edit that files notes under a target. Normal topics
 * are folders, and a note moves into one through its parent id; any other topic stands for a set
 * of tags that the note receives. A picked item becomes a target first, and `buildNoteDropUpdate`
 * then leaves out the notes that already fit.
 */
import { REMOVE_FROM_FOLDER } from '#shared/backend-api/notes'
import type { Topic, TopicType } from '#shared/backend-api/topics'
import { mergeTagLists } from '#shared/note-domain/hashtags'
import type { EditNoteRequest } from '../notes/note-writes'

export const DEFAULT_TOPIC_EMOJI = '📁'

export interface TopicBuckets {
  readonly normalPinnedIds: string[]
  readonly normalFolderIds: string[]
  readonly smartPinnedIds: string[]
  readonly smartTopicIds: string[]
}

export interface ClassifiedNote {
  readonly id: string
  readonly parentId?: string | null
  readonly tags: readonly string[]
}

/** Where notes are dropped or moved to. */
export type ClassificationTarget =
  | { readonly type: 'normal-folder'; readonly topic: Topic }
  | { readonly type: 'normal-folder-remove' }
  | { readonly type: 'tag'; readonly tag: string }
  | { readonly type: 'smart-topic'; readonly topic: Topic }

export type PickerItem =
  { readonly type: 'tag'; readonly tag: string } | { readonly type: 'topic'; readonly topic: Topic }

function isSmartTopicType(type: TopicType): boolean {
  return type !== 'normal'
}

export function isTagTarget({ type }: ClassificationTarget): boolean {
  return type === 'tag' || type === 'smart-topic'
}

export function splitTopicsBySection(topics: readonly Topic[]): TopicBuckets {
  // Smart and pinned are both yes or no, so each topic lands in exactly one of the four lists, in
  // the order in which it was given.
  const idsOf = (isSmart: boolean, isPinned: boolean) =>
    topics
      .filter((topic) => isSmartTopicType(topic.type) === isSmart && topic.isPinned === isPinned)
      .map(({ id }) => id)
  return {
    normalPinnedIds: idsOf(false, true),
    normalFolderIds: idsOf(false, false),
    smartPinnedIds: idsOf(true, true),
    smartTopicIds: idsOf(true, false),
  }
}

/** The edit that files the notes under the target; null when none of them would change. */
export function buildNoteDropUpdate(
  notes: readonly ClassifiedNote[],
  target: ClassificationTarget,
): EditNoteRequest | null {
  switch (target.type) {
    case 'normal-folder':
      return moveRequest(notes, target.topic.id)
    case 'normal-folder-remove':
      return moveRequest(notes, '')
    case 'tag':
      return tagRequest(notes, [target.tag])
    case 'smart-topic':
      // Filing under a smart topic adds its tags and leaves the note in its folder.
      return tagRequest(notes, target.topic.tags)
  }
}

export function pickerItemToTarget(item: PickerItem): ClassificationTarget {
  if (item.type === 'tag') return item
  return { type: isSmartTopicType(item.topic.type) ? 'smart-topic' : 'normal-folder', topic: item.topic }
}

/** The empty folder id stands for no folder. */
function moveRequest(notes: readonly ClassifiedNote[], folderId: string): EditNoteRequest | null {
  // A missing, null or blank parent counts as no folder. Moving notes with the parents "f1" and
  // null to "f1" therefore leaves only the second, and the request names that one note.
  const noteIds = notes.filter(({ parentId }) => (parentId?.trim() ?? '') !== folderId).map(({ id }) => id)
  const [noteId] = noteIds
  if (noteId === undefined) return null
  const parentId = folderId || REMOVE_FROM_FOLDER
  // One note is addressed by `noteId`, several by `noteIds`.
  return noteIds.length === 1 ? { noteId, parentId } : { noteIds, parentId }
}

function tagRequest(notes: readonly ClassifiedNote[], wanted: readonly string[]): EditNoteRequest | null {
  const tags = mergeTagLists(wanted)
  // A note lacks something when the merge makes its list longer: ["a"] with ["a", "b"] grows from
  // 1 to 2, while ["a", "b"] stays at 2. Both sides are merged first, so repeats among the note's
  // own tags do not distort the count.
  const lacking = notes.filter((note) => mergeTagLists(note.tags, tags).length > mergeTagLists(note.tags).length)
  const [first] = lacking
  if (first === undefined) return null
  // The edit of a single note carries its full list, its own tags included.
  if (lacking.length === 1) return { noteId: first.id, tags: mergeTagLists(first.tags, tags) }
  // For several notes only the added tags are sent, since the notes' own lists may differ.
  return { noteIds: lacking.map(({ id }) => id), tags }
}

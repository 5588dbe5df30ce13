import { isFlagSet } from '#renderer/shell/route-targets'

/** What narrows a list of notes. A note's page carries it along, so that the way back leads to the same list. */
export interface NoteListSearch {
  readonly tag?: string
  readonly topicId?: string
  readonly sortMode?: number
  readonly deleted?: true
  readonly unfiled?: true
  readonly archived?: true
}

export interface BoardsSearch extends NoteListSearch {
  /** The note shown in the split pane. */
  readonly selected?: string
}

export interface NoteSearch extends NoteListSearch {
  readonly draft?: true
  readonly editing?: true
  readonly focus?: 'title' | 'memo'
}

type RawSearch = { readonly [Field in keyof (BoardsSearch & NoteSearch)]?: unknown }

export function validateNoteListSearch(raw: RawSearch): NoteListSearch {
  const tag = readText(raw.tag)
  const topicId = readText(raw.topicId)
  const sortMode = typeof raw.sortMode === 'string' ? Number(raw.sortMode) : raw.sortMode
  return {
    ...(tag && { tag }),
    ...(topicId && { topicId }),
    ...(typeof sortMode === 'number' && Number.isFinite(sortMode) && { sortMode }),
    ...(isFlagSet(raw.deleted) && { deleted: true }),
    ...(isFlagSet(raw.unfiled) && { unfiled: true }),
    ...(isFlagSet(raw.archived) && { archived: true }),
  }
}

export function validateBoardsSearch(raw: RawSearch): BoardsSearch {
  const selected = readText(raw.selected)
  return { ...validateNoteListSearch(raw), ...(selected && { selected }) }
}

export function validateNoteSearch(raw: RawSearch): NoteSearch {
  const { focus } = raw
  return {
    ...validateNoteListSearch(raw),
    ...(isFlagSet(raw.draft) && { draft: true }),
    ...(isFlagSet(raw.editing) && { editing: true }),
    ...((focus === 'title' || focus === 'memo') && { focus }),
  }
}

/** Keeps a note page's search in line with whether the note is in the trash; undefined means not loaded yet. */
export function canonicalizeNoteTrashSearch(
  search: NoteSearch,
  isTrashed: boolean | undefined,
): { readonly kind: 'canonical' } | { readonly kind: 'change'; readonly search: NoteSearch } {
  if (isTrashed === undefined) return { kind: 'canonical' }
  const { deleted, ...rest } = search
  if (!isTrashed) return deleted ? { kind: 'change', search: rest } : { kind: 'canonical' }
  const { topicId, tag, unfiled, archived, editing, focus, sortMode } = search
  if (deleted && !(topicId || tag || unfiled || archived || editing || focus)) return { kind: 'canonical' }
  return { kind: 'change', search: { ...(sortMode !== undefined && { sortMode }), deleted: true } }
}

function readText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

import { expect, test } from 'vitest'
import { canonicalizeNoteTrashSearch, type NoteSearch, validateBoardsSearch, validateNoteSearch } from './boards-search'

test('each route keeps the values that it knows and drops the rest', () => {
  const raw = { tag: ' tea ', topicId: ' ', sortMode: '2', deleted: 1, unfiled: 'yes', selected: 'n', focus: 'memo' }
  expect(validateBoardsSearch(raw)).toStrictEqual({ tag: 'tea', sortMode: 2, deleted: true, selected: 'n' })
  expect(validateNoteSearch({ ...raw, sortMode: 'x' })).toStrictEqual({ tag: 'tea', deleted: true, focus: 'memo' })
})

test.each<[NoteSearch, boolean | undefined, NoteSearch | null]>([
  [{ deleted: true }, undefined, null],
  [{ topicId: 't', sortMode: 2 }, true, { sortMode: 2, deleted: true }],
  [{ deleted: true, editing: true }, true, { deleted: true }],
  [{ deleted: true, draft: true }, true, null],
  [{ deleted: true, tag: 't' }, false, { tag: 't' }],
])('the search %j of a note whose trash state is %s becomes %j', (search, isTrashed, next) => {
  expect(canonicalizeNoteTrashSearch(search, isTrashed)).toEqual(
    next ? { kind: 'change', search: next } : { kind: 'canonical' },
  )
})

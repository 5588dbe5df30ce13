import { expect, test } from 'vitest'
import type { Topic } from '#shared/backend-api/topics'
import { assignFolderColors, FOLDER_COLORS } from './folder-colors'
import { buildNoteDropUpdate, type ClassificationTarget } from './topic-classification'
import { insertLimitedTopicText } from './topic-repository'

const topic: Topic = { id: 'f', name: 'F', type: 'normal', emoji: null, isPinned: false, tags: [] }
const filed = { id: 'a', parentId: 'f', tags: ['Tea'] }
const loose = { id: 'b', parentId: ' ', tags: ['x'] }

test.each<[(typeof filed)[], ClassificationTarget, object | null]>([
  [[filed], { type: 'normal-folder', topic }, null],
  [[filed, loose], { type: 'normal-folder', topic }, { noteId: 'b', parentId: 'f' }],
  [[filed, loose], { type: 'normal-folder', topic: { ...topic, id: 'g' } }, { noteIds: ['a', 'b'], parentId: 'g' }],
  [[filed, loose], { type: 'normal-folder-remove' }, { noteId: 'a', parentId: '__remove__' }],
  [[filed, loose], { type: 'tag', tag: '#tea' }, { noteId: 'b', tags: ['x', 'tea'] }],
  [[filed, loose], { type: 'smart-topic', topic: { ...topic, tags: ['y'] } }, { noteIds: ['a', 'b'], tags: ['y'] }],
  [[loose], { type: 'smart-topic', topic }, null],
])('filing changes only the notes that need it: %#', (notes, target, request) => {
  expect(buildNoteDropUpdate(notes, target)).toEqual(request)
})

test('a topic name takes what fits, and never half an emoji', () => {
  const name = 'n'.repeat(48)
  expect(insertLimitedTopicText(name, 0, 0, 'a🧵')).toEqual({ value: `a${name}`, truncated: true, caret: 1 })
  expect(insertLimitedTopicText(name, 0, 1, 'a🧵')).toMatchObject({ truncated: false, caret: 3 })
  expect(insertLimitedTopicText(`${name}nn`, 3, 3, 'a')).toBeNull()
})

test('folders differ in colour for as long as there are colours, and keep theirs', () => {
  const ids = FOLDER_COLORS.map((_, index) => `folder-${index}`)
  const first = assignFolderColors({ 'deleted-folder': 0 }, ids.slice(2))
  const all = assignFolderColors(first, ids)
  expect(new Set(ids.map((id) => all[id])).size).toBe(FOLDER_COLORS.length)
  expect(all).toMatchObject(first)
})

import { expect, test } from 'vitest'
import { noteIdFromRoute, resolveDocumentTitle } from './document-title'

test.each([
  ['/boards/a%20b', {}, { noteTitle: ' Tide mill ' }, 'Tide mill'],
  ['/boards', { selected: 'n1' }, { noteTitle: ' ' }, 'Untitled note'],
  ['/boards/n1/edit', {}, { noteTitle: 'Tide mill' }, 'tessaLoom'],
  ['/boards/%E0%A4%A', {}, { noteTitle: 'Tide mill' }, 'tessaLoom'],
  ['/boards', { deleted: '1', tag: 'house' }, {}, 'Trash - tessaLoom'],
  ['/boards/', { tag: ' house ' }, { topicName: 'Garden' }, '#house - tessaLoom'],
  ['/boards', { topicId: 't1' }, { topicName: 'Garden', appName: '织' }, 'Garden - 织'],
  ['/ai/', {}, {}, 'AI chat - tessaLoom'],
  ['/ai/skills', {}, { sessionTitle: 'Tides' }, 'Skills - tessaLoom'],
  ['/ai/s1', {}, {}, 'New Chat - tessaLoom'],
  ['/calendar/week', {}, {}, 'Calendar - tessaLoom'],
  ['/published/x', {}, {}, 'tessaLoom'],
])('titles %s %j', (pathname, search, names, expected) => {
  expect(resolveDocumentTitle({ pathname, search, ...names })).toBe(expected)
})

test('decodes the note id of a path', () => {
  expect(noteIdFromRoute('/boards/a%20b', {})).toBe('a b')
})

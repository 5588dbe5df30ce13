import { expect, test } from 'vitest'
import { applyTopicDragOver, type TopicDragOverState } from './topic-drag-over'

const base = { normalPinnedIds: ['p'], normalFolderIds: ['a', 'b', 'c'], smartPinnedIds: [], smartTopicIds: ['s'] }

function move(activeId: string, overId: string, insertBefore: boolean, nowMs = 0, state?: TopicDragOverState) {
  return applyTopicDragOver(state, base, { activeId, overId, insertBefore, nowMs })
}

test.each([
  ['a', 'c', false, { normalFolderIds: ['b', 'c', 'a'] }],
  ['c', 'a', true, { normalFolderIds: ['c', 'a', 'b'] }],
  ['b', 'p', false, { normalPinnedIds: ['p', 'b'], normalFolderIds: ['a', 'c'] }],
  ['s', 'smartPinnedIds', true, { smartPinnedIds: ['s'], smartTopicIds: [] }],
])('%s moves over %s', (activeId, overId, insertBefore, changed) => {
  expect(move(activeId, overId, insertBefore)?.sections).toEqual({ ...base, ...changed })
})

test('a move to its own place, or among the other type, changes nothing', () => {
  const state = { sections: base, lastCrossSectionMove: null }
  for (const overId of ['a', 'b', 's', 'smartPinnedIds']) expect(move('a', overId, true, 0, state)).toBe(state)
})

test('a topic does not flap back into the section that it has just left', () => {
  const unpinned = move('p', 'a', true, 1000)
  expect(move('p', 'normalPinnedIds', true, 1199, unpinned)).toBe(unpinned)
  expect(move('p', 'normalPinnedIds', true, 1200, unpinned)?.sections).toEqual(base)
})

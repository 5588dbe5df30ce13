import { expect, test } from 'vitest'
import { moveAnchors, resolveSectionHistoryMove } from './section-history'

const liveHistory = {
  currentIndex: 2,
  currentEntryId: 'c',
  currentUrl: null,
  entries: ['a', 'b', 'c'].map((id, index) => ({ id, index, url: null })),
}
const at = (index: number, entryId: string | null = null) => ({ '/boards': { index, entryId } })
const open = (replace: boolean) => ({ kind: 'open', replace })

test.each([
  ['never visited', { anchors: {}, currentIndex: 2 }, open(false)],
  ['never visited, at the first entry', { anchors: {}, currentIndex: 0 }, open(true)],
  ['found by its entry id', { anchors: at(7, 'a'), currentIndex: 2, liveHistory }, { kind: 'jump', delta: -2 }],
  ['whose entry was cut off', { anchors: at(1, 'gone'), currentIndex: 2, liveHistory }, open(false)],
  ['ahead in the history', { anchors: at(4), currentIndex: 2, historyLength: 5 }, { kind: 'jump', delta: 2 }],
  ['dropped by the browser', { anchors: at(1), currentIndex: 9, maxIndex: 51, historyLength: 50 }, open(false)],
])('goes to a section %s', (_, input, expected) => {
  expect(resolveSectionHistoryMove({ target: '/boards', ...input })).toEqual(expected)
})

test('a new entry drops the anchors that were ahead of it, and going back keeps them', () => {
  const anchors = { ...at(3), '/calendar': { index: 0, entryId: null } }
  const current = { index: 2, entryId: null, pathname: '/ai/skills' }
  expect(moveAnchors(anchors, { ...current, isNewEntry: true })).toMatchObject({
    '/boards': null,
    '/calendar': { index: 0 },
    '/ai': { index: 2 },
  })
  expect(moveAnchors(anchors, { ...current, isNewEntry: false })['/boards']?.index).toBe(3)
})

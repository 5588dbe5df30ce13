import { expect, test } from 'vitest'
import type { AssistantPart } from '../engine/agent-blocks'
import { reconcileImageCards } from './reconcile-image-cards'

/** "ab" is a group of the images a and b; "-" is text. */
function partsOf(layout: string): AssistantPart[] {
  return layout.split(' ').map((group) => {
    if (group === '-') return { kind: 'text', markdown: 'Text' }
    return { kind: 'action.image', images: [...group].map((fileId) => ({ fileId, url: '', filename: '' })) }
  })
}

test.each([
  { change: 'moved and reordered', before: 'ab cd', after: '- dc ba', ids: [1, 0] },
  { change: 'grown', before: 'ab', after: 'abc', ids: [0] },
  { change: 'replaced', before: 'ab', after: 'cd', ids: [1] },
  { change: 'doubled', before: 'ab', after: 'ab ab', ids: [1, 2] },
  { change: 'merged', before: 'a b', after: 'ab', ids: [2] },
  { change: 'joined by a group that overlaps them', before: 'ab', after: 'bc ab', ids: [1, 0] },
])('image groups that are $change get the ids $ids', ({ before, after, ids }) => {
  const first = reconcileImageCards({ cards: [], nextId: 0 }, partsOf(before))
  expect(reconcileImageCards(first, partsOf(after)).cards.map(({ id }) => id)).toEqual(ids)
})

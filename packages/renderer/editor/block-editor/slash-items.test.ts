import { expect, test } from 'vitest'
import { rankSuggestionItems } from './slash-items'

const ITEMS = ['Todo list', 'Bullets', 'Listing', 'List', 'Quote'].map((title) => ({
  title: () => title,
  keywords: title === 'Bullets' ? ['list'] : [],
}))

test.each([
  [' LIST ', ['List', 'Listing', 'Todo list', 'Bullets']],
  [' ', ['Todo list', 'Bullets', 'Listing', 'List', 'Quote']],
  ['li st', []],
])('%j offers %j', (query, titles) => {
  expect(rankSuggestionItems(ITEMS, query).map(({ title }) => title())).toEqual(titles)
})

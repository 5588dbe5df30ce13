import { expect, test } from 'vitest'
import { createCardFilter } from './card-filter'

test.each(['\n', '\r', '\r\n', '\u2028', '\u2029'])('lets no card of a model through behind %j', (end) => {
  const text = ['See', ':::web', '{}', ':::', 'Done'].join(end)
  for (const pieces of [[text], [...text]]) {
    const cards = createCardFilter()
    expect(pieces.map(cards.write).join('') + cards.end()).toBe('See\n\n{}\n\nDone')
  }
})

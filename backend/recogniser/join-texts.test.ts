import { expect, test } from 'vitest'
import { joinTexts } from './join-texts'

test.each([
  [['One.', 'Two'], 'One. Two'],
  [['四点。', '开始'], '四点。开始'],
  [['スーパー', 'に行く'], 'スーパーに行く'],
])('%j become %j', (texts, joined) => {
  expect(joinTexts(texts)).toBe(joined)
})

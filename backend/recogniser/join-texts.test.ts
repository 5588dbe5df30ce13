import { expect, test } from 'vitest'
import { joinTexts } from './join-texts'

test.each([
  [['One.', 'Two'], 'One. Two'],
  [['He paused at 9.', 'and went on at 10 a.m.', 'or so.'], 'He paused at 9 and went on at 10 a.m. or so.'],
  [['四点。', '开始'], '四点。开始'],
  [['スーパー', 'に行く'], 'スーパーに行く'],
])('%j become %j', (texts, joined) => {
  expect(joinTexts(texts)).toBe(joined)
})

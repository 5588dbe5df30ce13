/*
 * Fixes which characters count as markup and which stay as text, and bounds the time for long
 * input.
 */
import { expect, test } from 'vitest'
import { stripMarkdownSummary } from './markdown-summary'

// Dollars around `x^2` mark a formula and disappear, while those in `$5 or $10` are prices and
// stay. Table cells and blocks end up separated by single spaces.
test.each([
  ['see my_file_name.txt and 2 * 3 * 4', 'see my_file_name.txt and 2 * 3 * 4'],
  ['_Soon_: **oil** the ***hinge***, ~~not~~ __init__', 'Soon: oil the hinge, not init'],
  ['\\`a\\` or `b\\` or `cp $A:$B *.c *.d`', '`a` or b\\ or cp $A:$B *.c *.d'],
  ['12\\*45\\*7 for \\$5 or $10', '12*45*7 for $5 or $10'],
  ['5$/Monat, 50$/Jahr, 25$^\\circ$C', '5$/Monat, 50$/Jahr, 25^\\circC'],
  ['R$5 a R$ 10, US$1 = R$ 6', 'R$5 a R$ 10, US$1 = R$ 6'],
  ['Lent $5\n- got 3$ back', 'Lent $5 got 3$ back'],
  ['| Gate | Built |\n| --- | :-: |\n| North | 1902 |\n| > 20 kg | 4 x |', 'Gate Built North 1902 > 20 kg 4 x'],
  ['Area $x^2$\n\n$$\ny_1\n$$\n\n- [x] a | b', 'Area x^2 y_1 a | b'],
])('shows %j as text', (markdown, text) => {
  expect(stripMarkdownSummary(markdown, 80)).toBe(text)
})

test('does not hold up the page for a long paragraph', () => {
  const startedAt = performance.now()
  // One paragraph of 135,000 characters, where work that grows faster than the length would show.
  stripMarkdownSummary('Words of a long dictation. '.repeat(5000), 80)
  expect(performance.now() - startedAt).toBeLessThan(1000)
})

import { expect, test } from 'vitest'
import { noteRecordSchema } from '#shared/backend-api/notes'
import { estimateNoteCardHeight } from './board-card-height'
import { buildBoardCardViewModel } from './board-card-view-model'

const record = (fields: object) => noteRecordSchema.parse({ id: 'n', ...fields })

test.each([
  [{ title: ' ', audioDuration: 2520 }, { displayTitle: 'Recording, 42 min' }],
  [{ title: ' ' }, { isTitleVisible: false, hasSummary: false }],
  [
    { state: 1, isLongVoice: true, summary: 'Old' },
    { summaryText: 'Transcribing…', sourceIndicator: 'audio' },
  ],
  [
    { state: 0, source: ' Web', summary: 'Kept' },
    { summaryText: 'Kept', sourceIndicator: 'web' },
  ],
  [
    { summary: '## Plan\n- [x] [see](u) `code` ![x](u)\n```\nhidden\n```\n> *one*' },
    { summaryText: 'Plan see code one' },
  ],
  [
    { summary: '\\$5 \\*a\\* ++b++ C++ \\<i>\n\n&#32;<strong>c:</strong><br>d &amp;lt;' },
    { summaryText: '$5 *a* b C++ <i> c: d &lt;' },
  ],
  [{ summary: 'x'.repeat(72) }, { summaryText: 'x'.repeat(72) }],
  [{ summary: `${'x'.repeat(71)}🧵` }, { summaryText: `${'x'.repeat(71)}…` }],
  [{ summary: 'Water '.repeat(30) }, { displaySummary: 'Water '.repeat(30).trim() }],
  [{ tags: ['a', '#a', 'b'] }, { tags: ['#a', '#b'] }],
])('the card of %j', (fields, card) => {
  expect(buildBoardCardViewModel(record(fields))).toMatchObject(card)
})

test.each([
  [{}, 24, 143],
  [{ coverUrls: ['u'] }, Number.NaN, 231],
  [{ coverUrls: ['u'], folderName: 'F', tags: ['t'] }, 260, 259],
  [{ tags: ['t'] }, 300, 151],
])('a card with %j at width %d is estimated at %d px', (fields, width, height) => {
  expect(estimateNoteCardHeight(record({ title: 'Title', summary: 'x'.repeat(40), ...fields }), width)).toBe(height)
})

import { expect, test } from 'vitest'
import { type HistoryEntry, toHistoryRows } from './history-rows'

const entryAt = (day: number, hour: number): HistoryEntry => ({
  id: `${day}-${hour}`,
  timestamp: new Date(2025, 4, day, hour).getTime(),
  type: 'transcription',
  transcribedText: 'Hello',
  persisted: true,
})

test('groups entries under their day', () => {
  const entries = [entryAt(14, 9), entryAt(14, 0), entryAt(13, 23), entryAt(9, 12)]
  const rows = toHistoryRows(entries, new Date(2025, 4, 14, 9, 30).getTime())
  expect(rows.map((row) => (row.kind === 'day' ? row.label : row.key))).toEqual([
    'Today',
    '14-9',
    '14-0',
    'Yesterday',
    '13-23',
    'Friday, May 9',
    '9-12',
  ])
})

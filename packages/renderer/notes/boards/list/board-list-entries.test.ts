import { expect, test } from 'vitest'
import { noteRecordSchema } from '#shared/backend-api/notes'
import { buildBoardListEntries } from './board-list-entries'

const records = [
  { id: 'later', displayTime: '2027-01-02 10:00:00' },
  { id: 'soon', displayTime: '2025-05-16 10:00:00' },
  { id: 'a', displayTime: '2025-05-14 00:00:00' },
  { id: 'pin', displayTime: '2020-01-01T10:00', isPinned: true },
  { id: 'b', displayTime: 'unknown' },
  { id: 'c', displayTime: '2025-05-13T23:59' },
  { id: 'd', displayTime: '2025-05-13' },
].map((fields) => noteRecordSchema.parse(fields))

test.each([
  { sortMode: 1, groupPinned: true, outline: '[pinned] pin [today] later soon a b [yesterday] c d' },
  { sortMode: 2, groupPinned: false, outline: '[today] later soon a [older] pin b [yesterday] c d' },
  { sortMode: 4, groupPinned: true, outline: 'pin later soon a b c d' },
])('sort mode $sortMode lists $outline', ({ sortMode, groupPinned, outline }) => {
  const entries = buildBoardListEntries(records, sortMode, new Date(2025, 4, 14, 12).getTime(), groupPinned)
  expect(entries.map((entry) => (entry.kind === 'row' ? entry.id : `[${entry.labelKind}]`)).join(' ')).toBe(outline)
})

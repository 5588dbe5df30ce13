import { parseNoteDate } from '#renderer/data/notes/note-date'
import { type DayBucket, dayBucketOf } from '#renderer/messages/date-texts'
import { NOTE_SORT_MODE, type NoteRecord } from '#shared/backend-api/notes'

interface RowEntry {
  readonly kind: 'row'
  readonly id: string
  readonly note: NoteRecord
  readonly inPinnedGroup: boolean
}

export type HeaderEntry = { readonly kind: 'header'; readonly id: string } & (
  | { readonly labelKind: 'pinned' }
  | { readonly labelKind: DayBucket; readonly day: Date }
)

export type BoardListEntry = RowEntry | HeaderEntry

/** The rows of a list under their headers: pinned notes, then one group for each day. By title there are no headers. */
export function buildBoardListEntries(
  records: readonly NoteRecord[],
  sortMode: number,
  nowMs: number,
  groupPinned: boolean,
): BoardListEntry[] {
  const rows = records.map(
    (note): RowEntry => ({ kind: 'row', id: note.id, note, inPinnedGroup: groupPinned && note.isPinned }),
  )
  const pinned = rows.filter((row) => row.inPinnedGroup)
  const others = rows.filter((row) => !row.inPinnedGroup)
  if (sortMode === NOTE_SORT_MODE.title) return [...pinned, ...others]

  const entries: BoardListEntry[] =
    pinned.length > 0 ? [{ kind: 'header', id: 'header-pinned', labelKind: 'pinned' }, ...pinned] : []
  let groupDay = ''
  for (const row of others) {
    const date = parseNoteDate(row.note.displayTime)
    // A clock that was wrong may have left a later day. It counts as today.
    const day = date && new Date(Math.min(date.getTime(), nowMs))
    const dayKey = day === undefined ? groupDay : `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`
    if (day !== undefined && dayKey !== groupDay) {
      groupDay = dayKey
      entries.push({
        kind: 'header',
        id: `header-${dayKey}-${row.id}`,
        labelKind: dayBucketOf(day.getTime(), nowMs),
        day,
      })
    }
    entries.push(row)
  }
  return entries
}

import type { RecordChange } from './record-line'
import { isSession } from './session-record'

type Records = ReadonlyMap<number, RecordChange>

const isOfNotes = ({ record }: RecordChange) => record !== null && !isSession(record)

/**
 * The change that makes everything what it is in a copy, but for the sessions: whoever has signed out since stays signed
 * out. An id of the copy may be that of another record by now, so all get new ones.
 */
export function changeBackTo(copied: Records, present: Records, number: number): RecordChange[] {
  let lastId = [...present.keys()].reduce((last, id) => Math.max(last, id), 0)
  const removed = [...present.values()].filter(isOfNotes).map(({ id }) => ({ number, id, record: null }))
  const put = [...copied.values()].filter(isOfNotes).map(({ record }) => {
    lastId += 1
    return { number, id: lastId, record: record && { ...record, id: lastId } }
  })
  return [...removed, ...put]
}

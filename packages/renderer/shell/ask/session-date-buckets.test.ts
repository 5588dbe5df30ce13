import { expect, test } from 'vitest'
import { groupSessionsByDate } from './session-date-buckets'

test('chats are grouped by local day, without empty groups and with running positions', () => {
  const [late, early, old, undated] = ['2026-05-13T23:59', '2026-05-13T00:00', '2026-05-12T23:59', ''].map(
    (updateTime) => ({ updateTime }),
  )
  const sessions = [late, old, early, undated].flatMap((session) => session ?? [])
  expect(groupSessionsByDate(sessions, Date.parse('2026-05-14T00:01'))).toEqual([
    { key: 'yesterday', sessions: [late, early], offset: 0 },
    { key: 'older', sessions: [old, undated], offset: 2 },
  ])
})

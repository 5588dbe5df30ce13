import { expect, test } from 'vitest'
import { groupSessionsByDate } from './session-date-buckets'

test('chats are grouped by local day, then by month, without empty groups and with running positions', () => {
  const times = ['2026-05-13T23:59', '2026-05-13T00:00', '2026-05-12T23:59', '2025-12-31T23:59', '2025-05-01T00:00', '']
  const [late, early, old, winter, spring, undated] = times.map((updateTime) => ({ updateTime }))
  const sessions = [late, old, early, undated, spring, winter].flatMap((session) => session ?? [])
  expect(groupSessionsByDate(sessions, Date.parse('2026-05-14T00:01'))).toEqual([
    { key: 'yesterday', sessions: [late, early], offset: 0 },
    { key: '2026-05-01', sessions: [old], offset: 2 },
    { key: '2025-12-01', sessions: [winter], offset: 3 },
    { key: '2025-05-01', sessions: [spring], offset: 4 },
    { key: 'older', sessions: [undated], offset: 5 },
  ])
})

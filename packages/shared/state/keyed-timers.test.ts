import { expect, test } from 'vitest'
import { createKeyedTimers } from './keyed-timers'

test('a new timer replaces the pending one of its id, and a timer may arm itself again', () => {
  const armed = new Map<() => void, number>()
  const timers = createKeyedTimers((run, delayMs) => {
    armed.set(run, delayMs)
    return () => armed.delete(run)
  })
  const fired: string[] = []
  const fireAll = () => {
    const due = [...armed.keys()]
    armed.clear()
    for (const run of due) run()
  }

  timers.set('hint', 10, () => fired.push('old'))
  timers.set('hint', 20, () => {
    fired.push('new')
    timers.set('hint', 30, () => fired.push('again'))
  })
  expect([...armed.values()]).toEqual([20])
  fireAll()
  expect(timers.has('hint')).toBe(true)
  fireAll()
  expect(fired).toEqual(['new', 'again'])

  timers.set('hint', 40, () => fired.push('cancelled'))
  timers.clearAll()
  expect(armed.size).toBe(0)
})

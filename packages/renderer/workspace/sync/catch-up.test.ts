import { expect, onTestFinished, test, vi } from 'vitest'
import { createCatchUp } from './catch-up'

test('a socket that keeps opening and closing is caught up with at the start and once it holds', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const catchUp = vi.fn()
  const { onOpen } = createCatchUp(catchUp)
  for (let opens = 0; opens < 10; opens += 1) {
    onOpen()
    vi.advanceTimersByTime(1250)
  }
  expect(catchUp).toHaveBeenCalledTimes(1)
  vi.runAllTimers()
  expect(catchUp).toHaveBeenCalledTimes(2)
  onOpen()
  expect(catchUp).toHaveBeenCalledTimes(3)
})

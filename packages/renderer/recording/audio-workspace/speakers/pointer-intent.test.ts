import { expect, test } from 'vitest'
import { isPointerHeadingInto } from './pointer-intent'

test.each([1, -1])('follows the pointer into a menu on either side (%i)', (side) => {
  const [left, right] = side === 1 ? [100, 200] : [-200, -100]
  const heads = (x: number, y: number) =>
    isPointerHeadingInto({ x: x * side, y }, { x: 0, y: 0 }, { left, right, top: -8, bottom: 88 })
  expect([heads(3, 0), heads(50, 50), heads(50, 51), heads(50, -11)]).toEqual([false, true, false, false])
})

import { expect, test } from 'vitest'
import { type CaptionFollowEvent, FOLLOWING, reduceCaptionFollow } from './caption-follow'

const pause = { type: 'pause' } as const
const scroll = (movingDown: boolean) => ({ type: 'scroll', movingDown, nearBottom: true }) as const
const grab = { type: 'drag-start', top: 100 } as const
const release = (top: number) => ({ type: 'drag-end', top, nearBottom: true }) as const

test.each<[string, CaptionFollowEvent[], following: boolean, snap: boolean]>([
  ['a scroll that the user did not make', [scroll(false)], true, true],
  ['a small scroll up', [pause, scroll(false)], false, false],
  ['a scroll back to the end', [pause, scroll(true)], true, false],
  ['passing the end during a drag', [grab, pause, scroll(true)], false, false],
  ['a drag down to the end', [grab, pause, release(140)], true, true],
  ['a small drag up', [grab, pause, release(90)], false, false],
])('after %s', (_, events, following, snap) => {
  const last = events.reduce(({ state }, event) => reduceCaptionFollow(state, event), { state: FOLLOWING, snap: false })
  expect([last.state.following, last.snap]).toEqual([following, snap])
})

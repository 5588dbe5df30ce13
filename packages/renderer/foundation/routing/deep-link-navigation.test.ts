import { expect, test } from 'vitest'
import { isDeepLinkRouteAdopted } from './deep-link-navigation'

test.each([
  { current: '/recording?recordingId=ab12&view=notes', requested: '/recording?recordingId=AB12', adopted: true },
  { current: '/boards/', requested: '/boards', adopted: true },
  { current: '/ai?session=a', requested: '/ai?session=A', adopted: false },
  { current: '/ai', requested: '/ai?session=a', adopted: false },
  { current: '/auth', requested: '/boards', adopted: false },
])('at $current after asking for $requested', ({ current, requested, adopted }) => {
  expect(isDeepLinkRouteAdopted(current, requested)).toBe(adopted)
})

import { expect, test } from 'vitest'
import { deriveBindPhase } from './bind-phase'

const session = { sessionKey: 'key', channel: 'wechat', expiresAt: 1000 }

test.each([
  [undefined, undefined, 0, 'idle', 'idle'],
  [undefined, undefined, 0, 'pending', 'starting'],
  [undefined, undefined, 0, 'failed', 'failed'],
  [session, undefined, 0, 'idle', 'polling'],
  [session, 'some new status', 1000, 'idle', 'polling'],
  [session, 'confirmed', 1000, 'idle', 'confirmed'],
  [session, 'confirmed', 1001, 'idle', 'expired'],
  [session, 'unreachable', 0, 'idle', 'failed'],
] as const)('session %o with status %s at %i, start %s: %s', (known, status, now, start, type) => {
  expect(deriveBindPhase(known, status, now, start).type).toBe(type)
})

import { expect, test } from 'vitest'
import { deliveryOptions } from './delivery-options'

const BINDINGS = {
  telegram: { status: 'bound', externalChatId: 'chat-1' },
  wechat: { status: 'unbound' },
  other: { status: 'bound' },
} as const

const list = (channel: string, externalChatId: string | null, bindings = {}) =>
  deliveryOptions({ channel, externalChatId }, bindings, 'tessaLoom').map(
    ({ key, isCurrent, target }) => `${key}${isCurrent ? ' current' : ''}${target ? '' : ' unavailable'}`,
  )

test('offers the application and the connected channels, and keeps showing a channel that is no longer connected', () => {
  expect(list('app', null)).toEqual(['app current'])
  expect(list('telegram', 'chat-1', BINDINGS)).toEqual(['app', 'telegram:chat-1 current', 'other: unavailable'])
  expect(list('telegram', 'old', BINDINGS)).toEqual([
    'app',
    'telegram:old current',
    'telegram:chat-1',
    'other: unavailable',
  ])
})

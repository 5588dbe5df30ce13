import { expect, test } from 'vitest'
import { notificationRequests } from './notification'

const { args } = notificationRequests['platform:notification:show']
const parse = (input: unknown) => {
  const { data, error } = args.safeParse([input])
  return data?.[0] ?? error?.issues[0]?.message
}
const INVALID_TEXT = 'Invalid notification: title must be a non-empty string and body a string'
const INVALID_TARGET = 'Invalid notification: navigate target is not allowed'

test.each<[input: unknown, result: unknown]>([
  [
    { title: 'Ready', body: '' },
    { title: 'Ready', body: '' },
  ],
  [
    { title: 'Ready', body: '', target: { kind: 'app-update', url: 'https://a.example' } },
    { title: 'Ready', body: '', target: { kind: 'app-update' } },
  ],
  [{ title: '  ', body: '' }, INVALID_TEXT],
  [{ title: 'Ready' }, INVALID_TEXT],
  [null, INVALID_TEXT],
  [{ title: 'Ready', body: '', target: null }, INVALID_TARGET],
  [{ title: 'Ready', body: '', target: { kind: 'agent-session', sessionId: 'a/b' } }, INVALID_TARGET],
])('reads %j', (input, result) => {
  expect(parse(input)).toEqual(result)
})

import { expect, test } from 'vitest'
import { contentTargetFromRoute } from './window-route'

test.each([
  ['/boards/a%20b?focus=1', { kind: 'note', id: 'a b' }],
  ['/boards?selected=%22123%22', { kind: 'note', id: '123' }],
  ['/ai/c1', { kind: 'chat', id: 'c1' }],
  ['/ai/skills', null],
  ['/boards/abc/edit', null],
  ['/calendar?selected=abc', null],
])('%s shows %j', (route, target) => {
  expect(contentTargetFromRoute(route)).toEqual(target)
})

import { expect, test } from 'vitest'
import { HOSTED_ORIGIN_BY_CELL } from '#shared/identity/hosts'
import { resolveHandoffRoute } from './handoff'

const NOTE = 'com.orlemant.tessaloom.note.detail'
const CHAT = 'com.orlemant.tessaloom.askai.session'
const ORIGIN = HOSTED_ORIGIN_BY_CELL['us-prod']

test.each<[type: string, userInfo: unknown, webpage: unknown, route: string | null]>([
  [NOTE, { noteId: 'aB3_-x' }, undefined, '/boards/aB3_-x'],
  [NOTE, { noteId: 'a' }, `${ORIGIN}/boards/a`, '/boards/a'],
  [CHAT, { sessionId: 's1' }, '', '/ai/s1'],
  [CHAT, { sessionId: 'skills' }, undefined, null],
  [NOTE, { sessionId: 'a' }, undefined, null],
  [NOTE, { noteId: 'a/b' }, undefined, null],
  [NOTE, { noteId: 'a'.repeat(129) }, undefined, null],
  [NOTE, { noteId: 'a' }, 'https://elsewhere.example/boards/a', null],
  [NOTE, { noteId: 'a' }, ORIGIN.replace('//', '//ida@'), null],
  [NOTE, { noteId: 'a' }, 7, null],
  [NOTE, null, undefined, null],
  ['toString', { noteId: 'a' }, undefined, null],
])('%s with %j from %j leads to %s', (type, userInfo, webpage, route) => {
  expect(resolveHandoffRoute(type, userInfo, webpage, 'us')).toBe(route)
})

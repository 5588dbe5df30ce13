import { QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { systemConfigQuery } from '#renderer/foundation/system-config'
import { API_CODE } from '#shared/backend-api/codes'
import { textDigest } from '#shared/text/text-digest'
import { joinWithStored, saveFormText } from './form-text'

test.each([
  { what: 'another line', base: 'a\n\nb', written: 'a here\n\nb', faster: 'a\n\nb there', result: 'a here\n\nb there' },
  {
    what: 'an earlier attempt of the same save',
    base: 'a',
    written: 'a here now',
    faster: 'a here',
    result: 'a here now',
  },
])('$what, stored between the read and the write, is kept', async ({ base, written, faster, result }) => {
  const client = new QueryClient()
  const appConfigs = [{ id: 1, name: 'text_versions', value: '1' }]
  client.setQueryData(systemConfigQuery('').queryKey, { appConfigs, actionCards: [], capDualChannel: false })
  let stored = base
  const changes = [faster]
  await saveFormText(
    client,
    '',
    { text: written, base, showBoth: expect.unreachable },
    {
      read: async () => stored,
      async write(text, { replaces }) {
        stored = changes.shift() ?? stored
        if (replaces !== textDigest(stored)) throw new ApiBusinessError({ code: API_CODE.textChanged }, '')
        stored = text
      },
    },
  )
  expect(stored).toBe(result)
})

test('a joined text that is too long is shown instead of stored', () => {
  const shown: string[] = []
  const written = { text: 'a here\n\nb', base: 'a\n\nb', showBoth: (...texts: string[]) => shown.push(...texts) }
  expect(() => joinWithStored({ ...written, maxLength: 12 }, 'a\n\nb there')).toThrow(ApiBusinessError)
  expect(shown).toEqual(['a here\n\nb there', 'a\n\nb there'])
})

test('what is written where nothing is stored is no conflict, whatever the form showed', () => {
  const opened = { text: 'The note begins so, and ends', base: 'The note begins so', showBoth: expect.unreachable }
  expect(joinWithStored(opened, '')).toBe(opened.text)
})

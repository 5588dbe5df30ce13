/*
 * Puts one event and one breadcrumb through the scrubbers and compares the results: ids become
 * `:id`, queries go, and the app's own script paths stay.
 */
import type { ErrorEvent } from '@sentry/browser'
import { expect, test } from 'vitest'
import { scrubBreadcrumb, scrubEvent } from './scrub-page-events'

const ID = '5223e3e0ef8048b3a915f7086da5aebe'
const SCRIPT = 'tessaloom://app/assets/note-page-D_moH24f.js'

test('an event keeps the routes of addresses, and the names of our own files', () => {
  const frames = [{ filename: SCRIPT }, { filename: `tessaloom://app/boards/${ID}` }]
  // An address runs up to the next space or quote, so the comma after `secret` goes with the
  // query. The slash in `and/or` follows a letter and starts no address.
  const value = `Cannot load /note/${ID}?q=(my)secret, nor "${SCRIPT}:1:2" and/or http://127.0.0.1:8000/api/note/detail/${ID}`
  const event = {
    request: { url: `tessaloom://app/boards/${ID}?q=secret` },
    exception: { values: [{ value, stacktrace: { frames } }] },
  }
  expect(scrubEvent(event as ErrorEvent, {})).toEqual({
    request: { url: 'tessaloom://app/boards/:id' },
    exception: {
      values: [
        {
          value: `Cannot load /note/:id nor "${SCRIPT}:1:2" and/or http://127.0.0.1:8000/api/note/detail/:id`,
          stacktrace: { frames: [{ filename: SCRIPT }, { filename: 'tessaloom://app/boards/:id' }] },
        },
      ],
    },
  })
  // `will.pdf` is no id, but a last segment with a dot is replaced like one.
  const data = {
    from: '/boards?q=secret',
    to: `/boards/${ID}`,
    url: 'http://127.0.0.1:8000/files/will.pdf',
    status: 200,
  }
  expect(scrubBreadcrumb({ data }).data).toEqual({
    from: '/boards',
    to: '/boards/:id',
    url: 'http://127.0.0.1:8000/files/:id',
    status: 200,
  })
})

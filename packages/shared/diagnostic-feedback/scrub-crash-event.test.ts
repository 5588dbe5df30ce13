import { expect, test } from 'vitest'
import { createFeedbackScrubProcessor } from './feedback-scrub-processor'
import { ANONYMOUS_FEEDBACK_EXTRA_KEY } from './feedback-terms'
import { scrubSentryEvent } from './scrub-crash-event'

const PATH = '/home/bob/My Notes/plan.txt'

test('scrubs every part of a crash event', () => {
  const event = {
    server_name: 'bobs-box',
    request: {
      url: `http://api/notes?token=k3y`,
      query_string: 'token=k3y&page=2',
      headers: { 'X-Access-Token': 'k3y', Referer: `file://${PATH}` },
      cookies: { session: 'k3y' },
    },
    user: { id: '7', email: 'bob@example.com' },
    message: PATH,
    exception: { values: [{ value: PATH, stacktrace: { frames: [{ filename: PATH, abs_path: PATH, lineno: 3 }] } }] },
    breadcrumbs: [
      { category: 'ui.click', message: 'button[title="Bob\\"s "plan" in C:\\"][aria-label=\'Open\'] > svg' },
      { category: 'main.log', message: PATH, data: { authToken: 'k3y' } },
    ],
    contexts: { os: { name: 'Linux' }, recording: { path: PATH } },
    extra: { path: PATH },
    tags: { scope: 'notes' },
  }
  expect(scrubSentryEvent(event)).toBe(event)
  expect(event).toEqual({
    server_name: '[REDACTED_HOST]',
    request: {
      url: 'http://api/notes?token=[REDACTED]',
      query_string: 'token=[REDACTED]&page=2',
      headers: { 'X-Access-Token': '[REDACTED]', Referer: '[REDACTED_PATH]' },
      cookies: '[REDACTED]',
    },
    user: { id: '7', email: '[REDACTED]' },
    message: '[REDACTED_PATH]',
    exception: {
      values: [
        {
          value: '[REDACTED_PATH]',
          stacktrace: { frames: [{ filename: '[REDACTED_PATH]', abs_path: '[REDACTED_PATH]', lineno: 3 }] },
        },
      ],
    },
    breadcrumbs: [
      { category: 'ui.click', message: 'button[title="[REDACTED]"][aria-label=\'[REDACTED]\'] > svg' },
      { category: 'main.log', message: '[REDACTED_PATH]', data: { authToken: '[REDACTED]' } },
    ],
    contexts: { os: { name: 'Linux' }, recording: { path: '[REDACTED_PATH]' } },
    extra: { path: '[REDACTED_PATH]' },
    tags: { scope: 'notes' },
  })
})

function scrubFeedback(extra: object, options = {}) {
  const event = {
    type: 'feedback',
    user: { id: '7', username: 'Bob' },
    extra,
    contexts: {
      feedback: { message: PATH, name: 'Bob', contact_email: 'b@x', url: '/boards/123?x' },
      trace: { op: PATH },
    },
    breadcrumbs: [{ data: { from: '/note/share/abc/def', to: '/ai/skills' } }],
  }
  const attachments = [
    { filename: 'probes.json', data: `{"hostName":"b","path":"${PATH}"}` },
    { filename: 'cut.json', data: `{"path":"${PATH}` },
    { filename: 'main.log', data: new TextEncoder().encode(`bob opened ${PATH}`) },
    { filename: 'sound.wav', data: new Uint8Array([255, 1]) },
  ]
  const getIdentityHints = () => ({ username: 'bob' })
  createFeedbackScrubProcessor({ getIdentityHints, ...options })(event, { attachments })
  return {
    event,
    files: attachments.map(({ data }) => (typeof data === 'string' ? data : new TextDecoder().decode(data))),
  }
}

test('scrubs feedback and its files', () => {
  const { event, files } = scrubFeedback({ path: PATH })
  expect(event).toEqual({
    type: 'feedback',
    user: { id: '7', username: '[REDACTED]' },
    extra: { path: '[REDACTED_PATH]' },
    contexts: {
      feedback: { message: '[REDACTED_PATH]', name: '[REDACTED]', contact_email: '[REDACTED]', url: '/boards/:id' },
      trace: { op: PATH },
    },
    breadcrumbs: [{ data: { from: '/note/share/:id', to: '/ai/skills' } }],
  })
  expect(files.slice(0, 3)).toEqual([
    '{"hostName":"[REDACTED]","path":"[REDACTED_PATH]"}',
    '{"path":"[REDACTED_PATH]',
    '[REDACTED_USER] opened [REDACTED_PATH]',
  ])
})

test('anonymous feedback has no user, and keeps its mark only for the process that sends it', () => {
  const anonymous = { [ANONYMOUS_FEEDBACK_EXTRA_KEY]: true }
  expect(scrubFeedback({ ...anonymous }).event).not.toHaveProperty('user')
  expect(scrubFeedback({ ...anonymous }).event).not.toHaveProperty('extra')
  expect(scrubFeedback({ ...anonymous }, { preserveAnonymousSentinelForIpc: true }).event.extra).toEqual(anonymous)
})

/*
 * Checks how a failed compose request is turned into a workflow event, and what is told to the
 * reporter about it. The table feeds a code and a cause to the handler and compares both the
 * category and the reports sent. A last test covers a failure named by its business code, which
 * has no category.
 */
import { expect, test } from 'vitest'
import { ServerAskAiError, type ServerAskAiErrorDetails } from '#main/backend-client/backend-errors'
import type { DesktopReporter } from '#main/lib/reporter'
import { API_CODE } from '#shared/backend-api/codes'
import { createComposeFailureHandler } from './compose-failure'

const server = (details: ServerAskAiErrorDetails) => new ServerAskAiError('refused', details)
/**
 * Shaped like a failed `fetch` in Node, where the system's code sits on the cause and not on the
 * error itself.
 */
const refusedConnection = new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } })

// The rows also fix the order of the tests: a 401 is 'auth' even when offline, while a 500 is
// 'network' when offline and 'unavailable' when online. Missing sign-in and an empty selection
// send no report. An unknown code such as "my secret" is reported as "unexpected_error", so its
// text does not leave the application.
test.each([
  { code: 'ASK_AI_EMPTY_SELECTION', category: 'unavailable', reports: [] },
  { code: 'ASK_AI_AUTH', category: 'auth', reports: [] },
  { cause: server({ httpStatus: 401 }), isOnline: false, category: 'auth', reports: [] },
  { cause: server({ errorCode: 'unauthorized' }), category: 'auth', reports: [] },
  { cause: refusedConnection, category: 'network', reports: ['trace ECONNREFUSED'] },
  { cause: server({ httpStatus: 500 }), isOnline: false, category: 'network', reports: ['trace offline'] },
  {
    cause: server({ errorCode: 'selection_too_long' }),
    category: 'selection_too_long',
    reports: ['warning selection_too_long'],
  },
  { cause: server({ httpStatus: 500 }), category: 'unavailable', reports: ['error http_500'] },
  { cause: server({ errorCode: 'my secret' }), category: 'unavailable', reports: ['error unexpected_error'] },
] as const)('$code $cause.message is $category, with $reports', ({ category, reports, ...failure }) => {
  // A row without a code stands for ASK_AI_FAILED, and one without `isOnline` for a working
  // connection. The cast gives the differing rows one common type.
  const {
    code = 'ASK_AI_FAILED',
    cause,
    isOnline = true,
  } = { cause: undefined, ...failure } as {
    code?: 'ASK_AI_FAILED'
    cause?: unknown
    isOnline?: boolean
  }
  // Each report becomes one short line of its level and error code, so a row can state both the
  // channel and the code it expects.
  const sent: string[] = []
  const handle = createComposeFailureHandler({
    log: { info() {}, warn() {}, error() {} },
    reporter: {
      addDesktopBreadcrumb: ({ data }) => sent.push(`trace ${(data as { errorCode: string }).errorCode}`),
      reportDesktopWarning: (_, { extra }) => sent.push(`warning ${extra?.errorCode}`),
      reportDesktopError: (_, { extra }) => sent.push(`error ${extra?.errorCode}`),
      getRecentMainFaults: () => [],
    },
  })
  expect(handle(code, cause, { atMs: 1, isOnline, sessionId: 's' })).toMatchObject({
    type: 'WORKFLOW_FAILED',
    composeCategory: category,
    sessionId: 's',
  })
  // The whole list is compared, so a report too many fails the test as well.
  expect(sent).toEqual(reports)
})

// The reporter is an empty object: calling one of its methods would throw a TypeError, so this
// case must get by without a report.
test('a language model that gives no answer is named by its code', () => {
  const handle = createComposeFailureHandler({
    log: { info() {}, warn() {}, error() {} },
    reporter: {} as DesktopReporter,
  })
  const businessCode = API_CODE.modelMissing
  const event = handle('ASK_AI_FAILED', server({ businessCode }), { atMs: 1, isOnline: true })
  expect(event).toMatchObject({ businessCode })
  expect(event).not.toHaveProperty('composeCategory')
})

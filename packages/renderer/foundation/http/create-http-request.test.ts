import { expect, test, vi } from 'vitest'
import { z } from 'zod'
import { createHttpRequest, type HttpRequestOptions } from './create-http-request'
import { ApiBusinessError, ApiSchemaError, HttpError } from './request-errors'

const schema = z.object({ code: z.number(), data: z.object({ name: z.string() }) })

/** Runs one request against a response and records its side effects. */
async function send(answer: Response | Error, options: HttpRequestOptions = {}) {
  const reports: unknown[] = []
  const reporter = {
    isReportedError: () => false,
    reportHttpFailure: (_error: unknown, url: string, domain: string, report: object) =>
      reports.push({ url, domain, ...report }),
    reportSchemaFailure: (_error: unknown, _url: string, extra: object) => reports.push(extra),
    addRendererBreadcrumb: (_category: string, message: string) => reports.push(message),
  }
  const fetch = vi.fn(async () => {
    if (answer instanceof Error) throw answer
    return answer
  })
  const onSessionExpired = vi.fn()
  const startSpan = () => ({ setAttribute() {}, end() {} })
  const request = createHttpRequest({ fetch, startSpan, reporter, onSessionExpired })
  const outcome = await request('http://api/note/detail/42?account=ida@example.com', schema, options).catch(
    (error: unknown) => error,
  )
  return { outcome, reports, fetch, onSessionExpired }
}

const answerJson = (body: object, status = 200) => new Response(JSON.stringify(body), { status })
const path = '/note/detail/:id'

test('gives the whole envelope', async () => {
  const { outcome, reports } = await send(answerJson({ code: 0, data: { name: 'Ida' } }))
  expect(outcome).toEqual({ data: { code: 0, data: { name: 'Ida' } }, requestId: expect.any(String) })
  expect(reports).toEqual([])
})

test.each([
  {
    answer: 'a refusal, also when its data does not fit',
    response: () => answerJson({ code: 12302, desc: 'Full', data: {} }),
    error: expect.any(ApiBusinessError),
    reports: ['expected business state'],
  },
  {
    answer: 'a code that nobody knows',
    response: () => answerJson({ code: 99_999 }),
    error: expect.any(ApiBusinessError),
    reports: [expect.objectContaining({ level: 'warning', fingerprint: ['business', path, '99999'] })],
  },
  {
    answer: 'data of another shape',
    response: () => answerJson({ code: 0, data: { name: 7 } }),
    error: expect.any(ApiSchemaError),
    reports: [
      {
        domain: 'note',
        schemaDiff: [{ path: 'data.name', code: 'invalid_type', expected: 'string', actualType: 'number' }],
      },
    ],
  },
  {
    answer: "a proxy's error page",
    response: () => new Response('<h1>Bad gateway</h1>', { status: 502 }),
    error: expect.objectContaining({ message: `HTTP 502 GET ${path}`, body: '<h1>Bad gateway</h1>' }),
    reports: [{ url: path, domain: 'note', fingerprint: ['http', 'GET', path, '502'] }],
  },
  {
    answer: 'a time-out',
    response: () => new DOMException('Too slow', 'TimeoutError'),
    error: expect.any(DOMException),
    reports: [expect.objectContaining({ scope: 'fetch-timeout', fingerprint: ['http', 'timeout', 'GET', path] })],
  },
  {
    answer: 'an abort',
    response: () => new DOMException('Stopped', 'AbortError'),
    error: expect.any(DOMException),
    reports: [],
  },
])('$answer', async ({ response, error, reports }) => {
  vi.stubGlobal('navigator', { onLine: true })
  const result = await send(response(), { domain: 'note' })
  expect(result.outcome).toEqual(error)
  expect(result.reports).toEqual(reports)
})

test('a 401 ends the session of the token that was sent, without a report', async () => {
  const { outcome, reports, onSessionExpired } = await send(answerJson({ code: 10002 }, 401), {
    headers: { 'x-access-token': 'old' },
  })
  expect(outcome).toBeInstanceOf(HttpError)
  expect(onSessionExpired).toHaveBeenCalledExactlyOnceWith('old')
  expect(reports).toEqual([])
})

test('a held report is not sent, but only a GET or a request that allows it is held', async () => {
  const defer = vi.fn()
  const held = await send(answerJson({}, 503), { fetchErrorReporting: { defer } })
  expect({ sent: held.reports, deferred: defer.mock.calls.length }).toEqual({ sent: [], deferred: 1 })
  const posted = await send(answerJson({}, 503), { method: 'POST', fetchErrorReporting: { defer } })
  expect({ sent: posted.reports.length, deferred: defer.mock.calls.length }).toEqual({ sent: 1, deferred: 1 })
})

test('a form goes out with the headers of its caller alone, so that the platform can add its boundary', async () => {
  const { fetch } = await send(answerJson({}), { method: 'POST', body: new FormData(), headers: { 'x-os': 'macos' } })
  expect(fetch).toHaveBeenCalledWith(expect.any(String), expect.objectContaining({ headers: { 'x-os': 'macos' } }))
})

test('an aborted signal sends nothing', async () => {
  const { outcome, fetch } = await send(answerJson({}), { signal: AbortSignal.abort('left') })
  expect(outcome).toBe('left')
  expect(fetch).not.toHaveBeenCalled()
})

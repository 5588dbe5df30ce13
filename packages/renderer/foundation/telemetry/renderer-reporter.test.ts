/*
 * Runs reports through the real reporter into a fake client whose scope writes what it is given
 * into plain records. The first test reports once before the client is provided and three times
 * after, so it covers the waiting, the copies of a repeated error and the list of recent faults,
 * and then offers feedback to the same client. The second checks the group and the page name that
 * a known library fault gets. The client holder and the fault list are module state, so the order
 * of calls matters.
 */
import { expect, test } from 'vitest'
import { ApiBusinessError } from '../http/request-errors'
import { normalizeErrorEvent, type RouteSource } from './event-normalizer'
import { reportHttpFailure } from './http-failure-report'
import { type PageCrashClient, pageCrashClient } from './page-crash-client'
import { getRecentRendererFaults, isReportedError, reportRendererError } from './renderer-reporter'
import { submitDiagnosticFeedback } from './submit-diagnostic-feedback'

const ID = '0123456789abcdef0123456789abcdef'

/** A client that keeps what is set on the scope of each report. */
function listen() {
  // One record for each `withScope` call, in the order in which the reports reach the client.
  const reports: Record<string, unknown>[] = []
  const withScope = (use: (scope: object) => unknown) => {
    const report: Record<string, unknown> = {}
    reports.push(report)
    return use({
      setTags: (tags: object) => Object.assign(report, { tags }),
      setExtras: (extra: object) => Object.assign(report, { extra }),
      setUser: (user: object | null) => Object.assign(report, { user }),
      setContext: () => {},
      setFingerprint: () => {},
      setLevel: () => {},
      // Handing back the given id keeps the recorded fault under the id that the reporter returned
      // to its caller.
      captureException: (error: unknown, { event_id }: { event_id: string }) => {
        Object.assign(report, { error, event_id })
        return event_id
      },
    })
  }
  // With `enabled: false` the feedback ends before it watches for delivery, so this client needs
  // neither `on` nor `captureFeedback`.
  const client = { withScope, getClient: () => ({ getOptions: () => ({ enabled: false }) }) }
  return { reports, client: client as unknown as PageCrashClient }
}

test('reports wait for the client, and an error object is one fault however often it is reported', async () => {
  const error = new TypeError('Broken')
  expect(isReportedError(error)).toBe(false)
  reportRendererError(error, 'ai', { scope: 'stream', contexts: { recording: { traceId: 't1' } } })
  const { reports, client } = listen()
  pageCrashClient.provide(client)
  // The same object without a chosen id counts as a repeat: it goes out as a copy and adds no
  // fault.
  reportRendererError(error, 'ai')
  // A chosen id skips the repeat check, so this one is recorded as a fault again, but still sent
  // as a copy.
  const chosenId = reportRendererError(error, 'recording', { eventId: ID, user: null })
  reportHttpFailure(new ApiBusinessError({ code: 12302, desc: 'Full at /home/bob/x' }, 'r1'), '/note/7', 'note', {
    tags: { 'http.method': 'POST' },
  })

  expect(isReportedError(error)).toBe(true)
  // Other test files share this module, and their reports have waited too.
  const own = reports.slice(-4)
  expect(own).toMatchObject([
    { error, tags: { error_category: 'ai', error_scope: 'stream' } },
    { error: { name: 'TypeError' }, tags: { error_category: 'ai' } },
    { error: { name: 'TypeError' }, event_id: ID, user: null },
    {
      tags: {
        error_category: 'http',
        'api.domain': 'note',
        'http.endpoint': '/note/:id',
        'http.method': 'POST',
        'business.code': '12302',
        'failure.kind': 'business',
      },
      extra: {
        url: '/note/7',
        domain: 'note',
        businessCode: 12302,
        businessDesc: 'Full at [REDACTED_PATH]',
        requestId: 'r1',
      },
    },
  ])
  // The client drops an error object that it has seen, so a further report needs another one.
  expect(new Set(own.map((report) => report.error)).size).toBe(4)
  expect(chosenId).toBe(ID)
  // Four reports leave three faults, because the repeat was not recorded.
  const faults = getRecentRendererFaults()
    .slice(-3)
    .map(({ category, traceId, errorName }) => [category, traceId, errorName])
  expect(faults).toEqual([
    ['ai', 't1', 'TypeError'],
    ['recording', undefined, 'TypeError'],
    ['http', undefined, 'ApiBusinessError'],
  ])
  const payload = { files: [], sanitizedMessage: 'x', tags: {} }
  expect(await submitDiagnosticFeedback({ payload })).toMatchObject({ telemetryEnabled: false })
})

test('known faults of the libraries are one group each, on the page where they happened', () => {
  const router: RouteSource = {
    state: { matches: [{ routeId: '__root__' }, { routeId: '/note/$id' }, { routeId: '/' }] },
    getMatchedRoutes: () => [[]],
  }
  const group = ['editor', 'prosemirror', 'table-cell-offset']
  const exception = { values: [{ value: 'No cell with offset 12 found' }] }
  expect(normalizeErrorEvent({ exception, transaction: '/' }, router)).toMatchObject({
    fingerprint: group,
    transaction: '/note/$id',
  })
  // A fingerprint that the event already has wins over the group of the known fault.
  expect(normalizeErrorEvent({ exception, fingerprint: ['mine'] }, router).fingerprint).toEqual(['mine'])
})

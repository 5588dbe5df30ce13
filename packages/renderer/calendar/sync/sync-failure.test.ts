import { expect, test } from 'vitest'
import { API_CODE } from '#shared/backend-api/codes'
import { event, MONDAY, timed } from '../events.fixture'
import { summarizeFailures } from './summarize-failures'
import { collectSeriesFailedOperations, type RootProbe } from './sync-failure'
import { EMPTY_SNAPSHOT } from './sync-snapshot'

const base = { source: 'google', calendarId: 'work', seriesEventId: 'choir' } as const
const member = (id: string, fields: object = {}) => event(id, timed(MONDAY, 19, 20), { ...base, ...fields })
const failed = (fields: object = {}) =>
  member('second', { syncStatus: 'failed', operationId: 'own', syncPartial: false, ...fields })

const stuck = { syncErrorCode: API_CODE.externalWriteBlocked, blockingOperationId: 'root' }
const answer = (state: object): RootProbe => ({ status: 'success', operationId: 'root', state })
const failedRoot = (fields: object = {}) => answer({ syncStatus: 'failed', syncPartial: false, ...fields })
const cancel = (...cancelOperationIds: string[]) => ({ kind: 'cancel', cancelOperationIds })

test.each([
  ['that reached nothing can be given up', failed(), undefined, { action: cancel('own') }],
  [
    'that got through in part is read again',
    failed({ syncPartial: true }),
    undefined,
    { hasPartialWrite: true, action: { kind: 'refresh' } },
  ],
  [
    'behind another one waits for the answer about that',
    failed(stuck),
    { status: 'loading', operationId: 'root' },
    { isBlockedByPriorFailure: true, action: { kind: 'refresh', checkingRoot: true } },
  ],
  ['behind a plain failure goes after it', failed(stuck), failedRoot(), { action: cancel('root', 'own') }],
  [
    'behind a partial one cannot be given up alone',
    failed(stuck),
    failedRoot({ syncPartial: true }),
    { hasPartialWrite: true, action: { kind: 'refresh' } },
  ],
] as const)('a failed write %s', (_, own, root, expected) => {
  const related = collectSeriesFailedOperations(own, [[own]], EMPTY_SNAPSHOT)
  expect(summarizeFailures(own, true, related, root).syncFailure).toMatchObject(expected)
})

test('an event that is fine itself tells why its series is locked, until the failures are given up', () => {
  const first = member('first')
  const lists = [[first, failed(stuck)]]
  const related = collectSeriesFailedOperations(first, lists, EMPTY_SNAPSHOT)
  const unknownRoot = { status: 'error', operationId: 'root' } as const
  expect(summarizeFailures(first, false, related, unknownRoot).syncFailure).toMatchObject({
    isBlockedByPriorFailure: true,
    action: { kind: 'refresh' },
  })
  const cancelledOperationIds = new Set(['own'])
  expect(collectSeriesFailedOperations(first, lists, { ...EMPTY_SNAPSHOT, cancelledOperationIds })).toEqual([])
})

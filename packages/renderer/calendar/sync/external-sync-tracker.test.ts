/*
 * Runs the tracker against a scripted backend and a fake clock, and checks what the user is told,
 * which facts are applied and what the snapshot holds. The writes and the questions about them
 * draw from one queue of answers, so the order of the arguments to setUp is the order of the
 * calls. Time moves only through pass, which also lets the promises between two timers run. With
 * the limits used here, questions come after 1000 and 2000 ms, and from then on at intervals of 10
 * 000 ms.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { buildExternalUpdate } from '../data/external-commands'
import { event, MONDAY, timed } from '../events.fixture'
import type { SettledFact } from './apply-settled-fact'
import type { OperationQuery, OperationState } from './external-calendar-api'
import { createExternalSyncTracker, type SyncNotice } from './external-sync-tracker'

const range = { from: MONDAY, to: '2024-05-13' }
const choir = event('choir', timed(MONDAY, 19, 20), { source: 'google', calendarId: 'work', title: 'Choir' })
const rename = buildExternalUpdate(choir, { title: 'Rehearsal' }, 'google', 'op')
const texts = { pending: 'Saving', synced: 'Saved' }

/** A tracker whose backend gives these answers: the first one to the write, the others to the questions about it. */
function setUp(...answers: (OperationState | Error)[]) {
  // Date.now is handed over by reference further down, so the clock must be faked before that;
  // otherwise the tracker would keep the real one.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const said: string[] = []
  const facts: SettledFact[] = []
  const questions: OperationQuery[] = []
  const refetch = vi.fn()
  async function answer(): Promise<OperationState> {
    // When the answers run out, an empty state follows: to a write it means through, to a question
    // it means not yet ended.
    const next = answers.shift() ?? {}
    if (next instanceof Error) throw next
    return next
  }
  const describe = (notice: SyncNotice) => ('message' in notice ? notice.message : notice.kind)
  const tracker = createExternalSyncTracker({
    api: {
      upsertEvent: answer,
      deleteEvent: answer,
      queryOperation(query) {
        questions.push(query)
        return answer()
      },
    },
    limits: {
      fastDelaysMs: [1000, 1000],
      fastBudgetMs: 2000,
      slowIntervalMs: 10_000,
      backfillDelaysMs: [4000, 6000],
      previewExpiryMs: 60_000,
      rememberedOperations: 10,
    },
    monitor: { recordSuccess() {}, recordTransientFailure: () => ({ consecutiveFailures: 1, reported: false }) },
    now: Date.now,
    // The third argument of setTimeout is passed to resolve, so the wait reports its full length
    // and uses up the fast budget accordingly.
    wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms, ms)),
    notify: (notice) => said.push(describe(notice)),
    dismiss() {},
    refetch,
    applyFact: (fact) => facts.push(fact),
  })
  return { tracker, said, facts, questions, refetch, pass: (ms: number) => vi.advanceTimersByTimeAsync(ms) }
}

const refusal = (code: number) => new ApiBusinessError({ code }, 'request')
const httpError = (status: number) =>
  new HttpError({ method: 'POST', path: '/', response: new Response(null, { status }), body: null })

test('a pending write is followed, over a lost connection too, until it is through', async () => {
  const { tracker, said, facts, pass } = setUp(
    { syncStatus: 'pending' },
    { syncStatus: 'pending' },
    new TypeError('Failed to fetch'),
    { syncStatus: 'synced' },
  )
  expect(await tracker.execute(rename, texts)).toMatchObject({ phase: 'polling' })
  expect(tracker.snapshot.get().activeIntents).toHaveLength(1)
  // Pending at 1000 ms, a lost connection at 2000 ms: the fast budget is then spent and the slow
  // phase begins.
  await pass(2000)
  expect(said).toEqual(['Saving', 'slow'])
  await pass(10_000)
  expect([said.at(-1), facts, tracker.snapshot.get().activeIntents]).toMatchObject(['Saved', [{ kind: 'update' }], []])
})

test('the last of two quick changes stays, also when the first is confirmed after it', async () => {
  const { tracker, facts, pass } = setUp({ syncStatus: 'pending' }, { syncStatus: 'synced' }, { syncStatus: 'synced' })
  await tracker.execute(rename, texts)
  await tracker.execute(buildExternalUpdate(choir, { title: 'Concert' }, 'google', 'later'), texts)
  expect(tracker.snapshot.get().activeIntents).toEqual([])
  // The first write is confirmed only now, after the later one has taken its intent away; it
  // counts as outdated and hands over no fact.
  await pass(1000)
  expect(facts).toMatchObject([{ patch: { title: 'Concert' } }])
})

test('a write that the backend does not take leaves nothing behind; an accepted one goes on', async () => {
  const refused = setUp(refusal(API_CODE.notFound))
  await expect(refused.tracker.execute(rename, texts)).rejects.toBeInstanceOf(ApiBusinessError)
  expect(refused.tracker.snapshot.get().activeIntents).toEqual([])

  // This business code means that the write was taken, so execute goes on as if 'pending' had been
  // answered.
  const accepted = setUp(refusal(API_CODE.externalWriteAccepted), { syncStatus: 'synced' })
  expect(await accepted.tracker.execute(rename, texts)).toMatchObject({ phase: 'polling' })
  await accepted.pass(1000)
  expect(accepted.said).toEqual(['Saving', 'Saved'])
})

test('a plain failure is given up at once; one that got through in part stays until the user repairs it', async () => {
  const plain = setUp({ syncStatus: 'pending' }, { syncStatus: 'failed', syncErrorCode: 5 })
  const outcome = await plain.tracker.execute(rename, texts)
  await plain.pass(1000)
  expect(outcome.phase === 'polling' && (await outcome.end)).toBe('refused')
  expect(plain.questions.at(-1)).toMatchObject({ operationAction: 'cancel' })
  expect(plain.tracker.snapshot.get().failedOverlays).toEqual([])

  const partial = setUp({ syncStatus: 'failed', syncPartial: true }, new TypeError('Failed to fetch'))
  expect(await partial.tracker.execute(rename, texts)).toMatchObject({ phase: 'failed' })
  // Both requests name the same operation once trimmed, and the stronger action wins, so each
  // repair puts a single question.
  const repair = () =>
    partial.tracker.cancelOperations('google', [
      { operationId: 'op', action: 'cancel' },
      { operationId: ' op ', action: 'cancel_after_reconcile' },
    ])
  await expect(repair()).rejects.toThrow()
  expect(partial.tracker.snapshot.get().failedOverlays).toHaveLength(1)
  // A rejected attempt is no longer remembered as running, so the same call asks anew; the empty
  // answer is enough for success.
  await repair()
  expect(partial.questions.map(({ operationAction }) => operationAction)).toEqual(
    Array(2).fill('cancel_after_reconcile'),
  )
  expect(partial.tracker.snapshot.get().failedOverlays).toEqual([])
})

test('a write from before the start is adopted and locks its event; one that is gone ends in silence', async () => {
  const { tracker, said, pass } = setUp({ syncStatus: 'pending' }, refusal(API_CODE.notFound))
  const pending = { ...choir, syncStatus: 'pending', operationId: 'old' } as const
  tracker.ingest([pending], range)
  // Taking in the same list again starts no second round of questions, since the follower knows
  // the id.
  tracker.ingest([pending], range)
  expect([...tracker.snapshot.get().hydratedLocks]).toEqual(['event:google:work:choir'])
  await pass(2000)
  expect([tracker.snapshot.get().hydratedLocks.size, said]).toEqual([0, []])
})

test('after the session has ended, nothing is asked any more', async () => {
  const { tracker, said, questions, pass } = setUp({ syncStatus: 'pending' }, httpError(401))
  await tracker.execute(rename, texts)
  await pass(100_000)
  // A 401 ends the questions without an outcome, so no error notice appears either.
  expect([questions.length, said]).toEqual([1, ['Saving']])
})

const choirMember = event('choir_1', timed(MONDAY, 19, 20), {
  source: 'google',
  calendarId: 'work',
  seriesEventId: 'choir',
  occurrenceKey: MONDAY,
  recurrenceRule: 'FREQ=WEEKLY',
})
const renameFollowing = buildExternalUpdate(choirMember, { title: 'Rehearsal', editScope: 'following' }, 'google', 'op')

test('a rewritten series is a preview until the backend lists it, and only then counts as saved', async () => {
  const { tracker, said, pass } = setUp({ syncStatus: 'pending' }, { syncStatus: 'synced' })
  await tracker.execute(renameFollowing, texts)
  await pass(1000)
  // The old series id is still listed, so the preview stays and the text 'Saved' is held back.
  tracker.ingest([choirMember], range)
  expect(said).toEqual(['Saving'])
  tracker.ingest([{ ...choirMember, id: 'rehearsal_1', seriesEventId: 'rehearsal' }], range)
  expect(said).toEqual(['Saving', 'Saved'])
  tracker.dispose()
})

test('while the backend lists nothing new, the series is fetched again, and its preview ends in time', async () => {
  const { tracker, said, refetch, pass } = setUp({ syncStatus: 'synced' })
  await tracker.execute(renameFollowing, texts)
  // Settling has refetched already; only the calls from here on are counted.
  refetch.mockClear()
  await pass(10_000)
  expect(refetch).toHaveBeenCalledTimes(2)
  expect(tracker.snapshot.get().settledOperations.get('op')?.keepSeriesPreview).toBe(true)
  // 60 000 ms after settling the preview expires, and with that comes the third refetch.
  await pass(50_000)
  expect(refetch).toHaveBeenCalledTimes(3)
  expect(tracker.snapshot.get().settledOperations.get('op')?.previewCleared).toBe(true)
  // The write was through at once, so execute returned that to its caller and no text was kept for
  // later.
  expect(said).toEqual([])
})

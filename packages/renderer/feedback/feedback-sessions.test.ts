/*
 * Runs the feedback sessions against fake services and checks what becomes of a note, a report and
 * an archive. The fake submit leaves its promise pending, so a test can close or replace the form
 * before it answers. The compiler is the real module unless a test replaces it, so the payloads
 * checked here are truly built.
 */
import { expect, test, vi } from 'vitest'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { DiagnosticFeedback, SubmittedFeedback } from '#renderer/foundation/telemetry/submit-diagnostic-feedback'
import { createDeferred } from '#shared/async/deferred'
import { EMPTY_DESKTOP_DIAGNOSTICS_SLICE } from '#shared/diagnostic-feedback/desktop-slice'
import { createFeedbackSessions, type FeedbackServices, NO_UNSENT_NOTE } from './feedback-sessions'
import * as compiler from './payload-compiler'

function setUp(services: Partial<FeedbackServices> = {}) {
  // Reports wait here until the test calls answer, where true stands for sent and false for not
  // sent.
  const sent: { feedback: DiagnosticFeedback; answer(telemetryEnabled: boolean): void }[] = []
  const outcomes: boolean[] = []
  // Read again each time a form opens, so changing uid switches the user for the next form and
  // leaves the open one as it was.
  const account = { uid: 'ida' }
  const sessions = createFeedbackSessions({
    unsent: createExternalStore(NO_UNSENT_NOTE),
    nowMs: Date.now,
    readMoment: () => ({ ...account, route: '/boards', faults: [], runtimeMeta: {} }),
    collectProbes: async () => ({}),
    collectDesktopDiagnostics: async () => EMPTY_DESKTOP_DIAGNOSTICS_SLICE,
    loadCompiler: async () => compiler,
    submit(feedback) {
      const { promise, resolve } = createDeferred<SubmittedFeedback>()
      sent.push({ feedback, answer: (telemetryEnabled) => resolve({ eventId: '', telemetryEnabled }) })
      return promise
    },
    saveFile: async () => true,
    onOutcome: (isSent) => outcomes.push(isSent),
    ...services,
  })

  function open() {
    sessions.openDiagnosticFeedback({ scene: 'global', entryPoint: 'macos-help-menu' })
    const session = sessions.current.get()
    if (session === null) throw new Error('The form did not open')
    return session
  }

  /** Opens the form, writes into it and sends it, up to the service's answer. */
  async function send(note: string) {
    const session = open()
    sessions.keepNote(session, note)
    const answer = { sessionId: session.sessionId, selectedTag: null, note }
    // Not awaited, because it settles only once the test has answered the report.
    const submitting = sessions.submitFeedbackSession(answer)
    // A second press of the button changes nothing.
    await sessions.submitFeedbackSession(answer)
    // Submit is reached some turns later, after the compiler and the collected data are there. The
    // list must be empty beforehand, or this wait ends at once on an older report, which is why
    // tests pop theirs before sending again.
    await vi.waitUntil(() => sent.length > 0)
    return { session, submitting }
  }
  return { sessions, sent, outcomes, account, open, send }
}

test('what was not sent is kept, for the user who wrote it', async () => {
  const { sessions, sent, outcomes, account, open, send } = setUp()
  const { session, submitting } = await send('It flickers')
  sent[0]?.answer(false)
  await submitting
  expect(sessions.current.get()).toMatchObject({ isSubmitting: false, notice: 'submit-failed' })
  sessions.closeFeedbackSession(session)
  account.uid = 'bob'
  // The stored note belongs to ida, so bob's form starts empty. Opening it does not erase the
  // note, as the next lines show.
  expect(open().initialNote).toBe('')
  account.uid = 'ida'
  expect(open().initialNote).toBe('It flickers')

  sent.pop()
  const retry = await send('It flickers')
  sent[0]?.answer(true)
  await retry.submitting
  // The earlier failure appeared as a notice in the open form, so outcomes holds only the success.
  // One entry in sent shows that the second press sent nothing.
  expect([sessions.current.get(), sent.length, outcomes]).toEqual([null, 1, [true]])
  expect(open().initialNote).toBe('')
})

test('the user hears of a report whose form they closed, unless another one is open', async () => {
  const { sessions, sent, outcomes, open, send } = setUp()
  const closed = await send('It flickers')
  sessions.closeFeedbackSession(closed.session)
  sent.pop()?.answer(false)
  await closed.submitting
  expect(outcomes).toEqual([false])

  const replaced = await send('It flickers')
  // Opening a second form replaces the first while its report is still on the way.
  const { sessionId } = open()
  sent.pop()?.answer(false)
  await replaced.submitting
  // The single false comes from the first report. The replaced one adds nothing, and its failure
  // does not show up as a notice in the newer form either.
  expect(outcomes).toEqual([false])
  expect(sessions.current.get()).toMatchObject({ sessionId, notice: null })
})

test('a report goes out even when its compiler does not load', async () => {
  const { sent, send } = setUp({ loadCompiler: () => Promise.reject(new Error('Gone')) })
  await send(' ')
  const { sanitizedMessage, tags, files = [] } = sent[0]?.feedback.payload ?? {}
  // A note of one space is trimmed to nothing, so the default message takes its place: scene
  // 'global', and 'other' because neither the user nor the trigger gave a tag.
  expect([sanitizedMessage, tags?.compiler_fallback]).toEqual(['[global:other]', 'true'])
  expect(JSON.parse(files[0]?.data ?? '')).toMatchObject({ schemaVersion: 1, compilerFallback: true })
})

test('only an archive that was saved counts as exported', async () => {
  let isSaved = false
  const { sessions, open } = setUp({ saveFile: async () => isSaved })
  const answer = { sessionId: open().sessionId, selectedTag: null, note: '' }
  // With saveFile giving false, as on a cancel, the session returns to idle without a notice, so
  // the same answer can be exported again below.
  await sessions.exportFeedbackSession(answer)
  expect(sessions.current.get()).toMatchObject({ isExporting: false, notice: null })
  isSaved = true
  await sessions.exportFeedbackSession(answer)
  expect(sessions.current.get()).toMatchObject({ isExporting: false, notice: 'exported' })
})

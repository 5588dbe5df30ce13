/*
 * Plays random sequences of key presses, speech, failures and late answers against a real
 * orchestrator and a real recording workflow, with fakes for the streams, the microphone and the
 * other neighbours. Each sequence gets its own session, whose fakes note what was heard, typed and
 * marked. After the last step the session is shut down, and these notes are compared with the
 * history. Time is faked, so the steps alone decide when something happens.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeStreams } from './capture/dictation-stream.fixture'
import { createRecordingWorkflow } from './capture/recording-workflow'
import { createFakeNeighbours, microphone } from './session/fake-neighbours.fixture'
import { createVoiceInputOrchestrator } from './session/voice-input-orchestrator'
import { DictationServerError, DictationTransportError } from './speech/dictation-errors'

const SECOND_OF_SPEECH = Buffer.from(new Int16Array(16_000).fill(3000).buffer).toString('base64')
const UNREACHABLE = { kind: 'failed', error: new DictationTransportError('cut') } as const
/**
 * Also lets pending promises go on, so wait(0) lets the session react without any time passing.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A session that records with a microphone which stops when it is told, and whose uploads fail. */
function openSession() {
  const { options, history, calls } = createFakeNeighbours()
  const { streams, createDictationStream } = createFakeStreams()
  const stops: (() => void)[] = []
  // Resolves with a failure, so that a dictation can get its text only from the answer of its
  // stream.
  const upload = async () => UNREACHABLE
  /** The takes whose words have reached the session. */
  const heard = new Set<string>()
  const questions: (() => void)[] = []
  /** How often each place was told that no words come any more. */
  const places: number[] = []
  // The session id that the fake microphone was last started with. It stays after a release, so a
  // late chunk still carries the id of the old take.
  let recording: string | null = null
  // Set by the journal while a chunk is being handled, which tells speak whether the session
  // accepted that chunk or dropped it.
  let hasHeard = false
  const answer = { body: 'Nothing.', resultType: 'answer', apply: 'card', runId: null, truncated: false } as const
  const session = createVoiceInputOrchestrator({
    ...options,
    // push returns the new length, so the first place gets take 0, which is its index in places.
    markPlace: () => ({ take: places.push(0) - 1, window: null }),
    endPlace: ({ take }) => void places.splice(take, 1, (places[take] ?? 0) + 1),
    // Cancelling leaves the question in the queue, so its answer can still arrive after the
    // session has given it up.
    createAiQueryWorkflow: ({ onDone }) => ({
      start: ({ sessionId }) => void questions.push(() => onDone(answer, sessionId)),
      cancel() {},
    }),
    speechJournal: {
      begin(speaker) {
        const journal = options.speechJournal.begin(speaker)
        return {
          ...journal,
          add(chunk) {
            hasHeard = true
            journal.add(chunk)
          },
        }
      },
    },
    createRecordingWorkflow: (workflow) =>
      createRecordingWorkflow({
        ...workflow,
        createDictationStream,
        transcription: { transcribeAudio: upload, transcribeM4a: upload, transcribeSavedAudio: upload },
        log: options.log,
      }),
  })
  session.attachAudioRecorder({
    ...microphone,
    async startRecording({ sessionId }) {
      recording = sessionId
    },
    // Stays pending until stopMicrophone or quit, so that the next press can come while an earlier
    // take is still stopping.
    stopRecording: () => new Promise((resolve) => stops.push(() => resolve(undefined))),
  })

  const answered = new Set<number>()
  /** Each text is the number of its take. */
  function recognise(index: number): void {
    answered.add(index)
    streams[index]?.answer({ kind: 'text', text: `${index + 1}` })
  }

  const actions = {
    press: () => session.handleHotkeyGesture({ type: 'shortcut_down', ts: Date.now(), slot: 'dictation' }),
    release: () => session.handleHotkeyGesture({ type: 'shortcut_up', ts: Date.now() }),
    // Sends its chunk whether or not a take is running. The take counts as heard only if the chunk
    // reached the journal during the call.
    async speak() {
      hasHeard = false
      const sessionId = recording ?? ''
      session.handleAudioRecorderEvent({ type: 'audio_chunk', sessionId, data: SECOND_OF_SPEECH, captureReady: true })
      if (hasHeard) heard.add(sessionId)
      await wait(1000)
    },
    async say() {
      actions.press()
      await wait(0)
      await actions.speak()
      actions.release()
    },
    async ask() {
      session.handleHotkeyGesture({ type: 'shortcut_down', ts: Date.now(), slot: 'assistant' })
      await wait(0)
      await actions.speak()
      await actions.associate()
      actions.release()
      actions.stopMicrophone()
      await wait(0)
    },
    answerQuestion: () => questions.shift()?.(),
    tap() {
      actions.press()
      actions.release()
    },
    /** The backend has it all, and its text is awaited. */
    async send() {
      actions.press()
      await wait(0)
      await actions.speak()
      await actions.associate()
      actions.release()
      actions.stopMicrophone()
      await wait(0)
    },
    loseMicrophone() {
      session.handleAudioRecorderEvent({ type: 'error', sessionId: recording ?? '' })
      recording = null
    },
    stopMicrophone: () => stops.shift()?.(),
    associate: () => streams.at(-1)?.associate(),
    refuse: () => streams.at(-1)?.refuseStart(new DictationServerError(103)),
    cut: () => streams.at(-1)?.fail(UNREACHABLE.error),
    // Together with recogniseLast this lets answers come out of order: with two streams open, the
    // second can deliver “2” before the first delivers “1”.
    recogniseFirst: () => recognise(streams.findIndex((_, index) => !answered.has(index))),
    recogniseLast: () => recognise(streams.findLastIndex((_, index) => !answered.has(index))),
    retry: () => session.command({ type: 'hud_retry_click' }),
    leave: () => session.dispatch({ type: 'USER_LEFT', atMs: Date.now() }),
    signOutAndIn() {
      session.setAuthenticated(false)
      session.setAuthenticated(true)
    },
  }
  async function quit(): Promise<void> {
    // Not awaited here, because the pending stops are only resolved below and the faked clock
    // stands still until the wait.
    void session.destroy()
    for (const stop of stops) stop()
    await wait(10_000)
  }
  // Takes only texts that are plain numbers, so the answer to a question, “Nothing.”, does not
  // count as a typed take.
  const readTyped = () => calls.flatMap((call) => /^type "(\d+)"/.exec(call)?.[1] ?? []).map(Number)
  return { actions, quit, countTakes: () => heard.size, history, readTyped, places }
}

test('whatever ends a take, what was said is in the history once, and typed once at most and in order', async () => {
  // The names come from a session made just for this, so a new action joins the random steps by
  // itself.
  const names = Object.keys(openSession().actions) as (keyof ReturnType<typeof openSession>['actions'])[]
  const step = fc.oneof(
    fc.constantFrom('press', 'speak', 'release', ...names),
    fc.constantFrom('send', 'ask', 'recogniseFirst', 'recogniseLast', 'answerQuestion'),
    fc.constantFrom(0, 100, 3000),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 30, size: 'max' }), async (steps) => {
      const { actions, quit, countTakes, history, readTyped, places } = openSession()
      for (const action of steps) await (typeof action === 'number' ? wait(action) : actions[action]())
      await quit()
      // A take counts once here, however many chunks it had.
      expect(history.entries).toHaveLength(countTakes())
      const typed = readTyped()
      // Gaps are allowed, but neither repeats nor a wrong order: [1, 3] passes, while [1, 1] and
      // [3, 1] fail.
      expect(typed).toEqual([...new Set(typed)].sort((a, b) => a - b))
      // A place that was left open shows 0, and one that was ended twice shows 2.
      expect(places).toEqual(places.map(() => 1))
    }),
    {
      numRuns: 1000,
      examples: [
        // A microphone that fails between two sentences, while an earlier one is still being written.
        [['say', 'press', 3000, 'release', 'loseMicrophone', 'press', 3000, 'speak', 100, 3000]],
        // A mere tap, just when its turn has come.
        [['say', 'press', 'stopMicrophone', 0, 'release', 'speak']],
      ],
    },
  )
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  DICTATION_MESSAGE_ID,
  dictationAudioMessage,
  dictationEventMessage,
  dictationStartResponse,
  encodeDictationCancel,
} from '#shared/backend-api/dictation-messages'
import { decodeEnvelope, encodeEnvelope, type PBWebSocketMessage } from '#shared/backend-api/socket'
import { PCM_FRAME_BYTES } from './audio-frame-queue'
import { createDictationSession, type DictationLifecycleEvent } from './dictation-session'
import { createFakeSocket } from './fake-socket.fixture'

const { DICTATION_START, DICTATION_AUDIO, DICTATION_END, DICTATION_CANCEL, DICTATION_EVENT } = DICTATION_MESSAGE_ID

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

function open() {
  const line = createFakeSocket()
  const heard: string[] = []
  const session = createDictationSession({
    url: 'ws://backend',
    createSocket: line.createSocket,
    onLifecycle: (event: DictationLifecycleEvent) => heard.push(event.type),
    onError: (error) => heard.push(`error: ${error.message}`),
    onSentencePolishStatus: (signal) => heard.push(`polish ${signal.status}`),
  })
  return { line, heard, session }
}

const event = (eventType: string, errorCode?: number): PBWebSocketMessage => ({
  messageId: DICTATION_EVENT,
  data: dictationEventMessage.encode({ eventType, dictationSessionId: 's1', errorCode }),
})
const startReply = (requestId: string | undefined, reply = {}): PBWebSocketMessage => ({
  messageId: DICTATION_START,
  requestId,
  data: dictationStartResponse.encode({ dictationSessionId: 's1', provider: 'test', ...reply }),
})

async function openStreaming() {
  const opened = open()
  const started = opened.session.start('en')
  await opened.line.open()
  await opened.line.receive(startReply(opened.line.sent(0).requestId))
  await opened.line.receive(event('ready'))
  await started
  return opened
}

test('a dictation from its first sample to the polished text', async () => {
  const { line, heard, session } = open()
  const started = session.start('en')
  await line.open()
  // "ready" may overtake the start reply.
  await line.receive(event('ready'))
  await line.receive(startReply(line.sent(0).requestId, { maxDurationSeconds: 90 }))
  expect(await started).toEqual({ sessionId: 's1', provider: 'test', maxDurationSeconds: 90 })

  session.sendAudio(new Uint8Array(10_000))
  session.sendAudio(new Uint8Array(2900))
  const finished = session.finish()
  await line.receive(event('submitted'))
  expect(await finished).toEqual({ kind: 'submitted', sessionId: 's1' })
  const audio = line.all().filter(({ messageId }) => messageId === DICTATION_AUDIO)
  const frames = audio.map(({ data = new Uint8Array() }) => dictationAudioMessage.decode(data))
  expect(frames.map(({ seq, audioData }) => [seq, audioData.length])).toEqual([
    [1, PCM_FRAME_BYTES],
    [2, PCM_FRAME_BYTES],
    [3, 100],
  ])
  expect(line.sent(-1).messageId).toBe(DICTATION_END)

  await line.close()
  expect(heard).toEqual(['session_associated', 'ready', 'end_sent', 'submitted'])
  expect(vi.getTimerCount()).toBe(0)
})

test('audio waits for "ready" and for a congested socket, and the end waits for the audio', async () => {
  const { line, session } = open()
  const started = session.start('en')
  await line.open()
  await line.receive(startReply(line.sent(0).requestId))
  await started
  session.sendAudio(new Uint8Array(PCM_FRAME_BYTES))
  expect(line.all()).toHaveLength(1)
  line.setBufferedAmount(256 * 1024 + 1)
  await line.receive(event('ready'))
  void session.finish().catch(() => {})
  expect(line.all()).toHaveLength(1)
  line.setBufferedAmount(0)
  vi.advanceTimersByTime(50)
  expect(line.all().map(({ messageId }) => messageId)).toEqual([DICTATION_START, DICTATION_AUDIO, DICTATION_END])
  session.close()
})

test('a queue overflow ends the dictation and is reported only to the sender', async () => {
  const { line, heard, session } = open()
  const started = session.start('en')
  await line.open()
  await line.receive(startReply(line.sent(0).requestId))
  await started
  session.sendAudio(new Uint8Array(81 * PCM_FRAME_BYTES))
  expect(() => session.sendAudio(new Uint8Array(PCM_FRAME_BYTES))).toThrow('Dictation audio queue exceeded 512 KiB')
  expect(heard).toEqual(['session_associated'])
})

test('hearing nothing is a result after the end of the audio, and a failure before it', async () => {
  const whole = await openStreaming()
  const finished = whole.session.finish()
  await whole.line.receive(event('error', 12401))
  expect(await finished).toEqual({ kind: 'empty' })

  const cut = await openStreaming()
  await cut.line.receive(event('error', 12401))
  expect(cut.heard.at(-1)).toBe('error: Dictation server error 12401')
})

test.each([
  { case: 'an answer that never comes', ms: 15_000, message: 'dictation start timed out after 15000ms' },
  { case: 'a failing socket', act: 'fail', message: 'dictation socket failed' },
  { case: 'a closing socket', act: 'close', message: 'dictation socket closed' },
] as const)(
  'the start fails with $case, and reports that the socket never opened',
  async ({ ms = 0, act, message }) => {
    const { line, heard, session } = open()
    const started = expect(session.start('en')).rejects.toMatchObject({ message, stage: 'connect' })
    if (act) await line[act]()
    await vi.advanceTimersByTimeAsync(ms)
    await started
    expect(heard).toEqual([])
    expect(vi.getTimerCount()).toBe(0)
  },
)

test('the finish fails when the audio or the acceptance takes too long', async () => {
  const stuck = await openStreaming()
  stuck.line.setBufferedAmount(1_000_000)
  stuck.session.sendAudio(new Uint8Array(PCM_FRAME_BYTES))
  const drained = expect(stuck.session.finish()).rejects.toThrow('dictation audio drain timed out after 15000ms')
  await vi.advanceTimersByTimeAsync(15_000)
  await drained

  const ignored = await openStreaming()
  const finished = expect(ignored.session.finish()).rejects.toThrow('dictation finish timed out after 15000ms')
  await vi.advanceTimersByTimeAsync(15_000)
  await finished
})

test('a cancel waits for its reply, and its failure reaches the caller', async () => {
  const { line, session } = await openStreaming()
  const finished = expect(session.finish()).rejects.toThrow('Dictation server error 5')
  const cancelled = expect(session.cancel()).rejects.toThrow('Dictation server error 5')
  const { requestId } = line.sent(-1)
  await line.receive({ messageId: DICTATION_END, error: 9 })
  await line.receive(decodeEnvelope(encodeDictationCancel({ dictationSessionId: 's1' }, { requestId: 'other' })))
  await line.receive({ messageId: DICTATION_CANCEL, requestId, error: 5 })
  await Promise.all([finished, cancelled])

  const silent = await openStreaming()
  const timedOut = expect(silent.session.cancel()).rejects.toThrow('dictation cancel timed out after 5000ms')
  await vi.advanceTimersByTimeAsync(5000)
  await timedOut
})

test('a cancel before the start reply ends at once and leaves no timer', async () => {
  const { line, heard, session } = open()
  const started = expect(session.start('en')).rejects.toThrow('dictation cancelled')
  await session.cancel()
  await started
  expect(vi.getTimerCount()).toBe(0)
  // A socket that is closed while it connects still raises an error.
  await line.fail()
  expect(heard).toEqual([])
})

test('after "submitted" a close is ignored, but an error is reported', async () => {
  const { line, heard, session } = await openStreaming()
  const finished = session.finish()
  await line.receive(event('submitted'))
  await finished
  await expect(session.finish()).rejects.toThrow('dictation session cannot finish')
  await line.fail()
  expect(heard.at(-1)).toBe('error: dictation socket failed')
})

test('a frame that cannot be read ends the dictation', async () => {
  const { line, heard } = await openStreaming()
  await line.receiveBytes(encodeEnvelope({ messageId: DICTATION_EVENT, data: Uint8Array.of(255) }))
  expect(heard.at(-1)).toMatch(/^error: /)
})

test('handles the last frame before the close that follows it at once', async () => {
  const { line, session } = await openStreaming()
  session.sendAudio(new Uint8Array(PCM_FRAME_BYTES))
  const finished = session.finish()
  await Promise.all([line.receive(event('submitted')), line.close()])
  expect(await finished).toEqual({ kind: 'submitted', sessionId: 's1' })
})

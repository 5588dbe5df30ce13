/*
 * Drives the session with fake streams whose start, failure and answer are triggered by hand,
 * which fixes the order of events around a switch to a stream without polish. `heard()` shows
 * which bytes a stream got, and `errors` collects what the session reported through
 * `onActiveStreamError`. The cases cover the switch itself, the 512 KiB buffer limit and a
 * connection error after the end.
 */
import { expect, test } from 'vitest'
import type { BackendSttConfig } from '../ports/recording-services'
import { createFakeStreams } from './dictation-stream.fixture'
import { createRingStreamingPolishReopenSession } from './ring-streaming-session'

/**
 * Has no `polishLevel`, which the session takes as 'basic'; with 'none' it would refuse to reopen.
 */
const config: BackendSttConfig = {
  provider: 'backend',
  authToken: 't',
  apiBaseUrl: 'https://host.test/api',
  clientId: 'c',
  language: 'eng',
  inputDevice: 'ring',
}
const LIMIT_BYTES = 512 * 1024

function open(...initialBufferedChunks: Uint8Array[]) {
  const { streams, createDictationStream } = createFakeStreams()
  const errors: string[] = []
  const session = createRingStreamingPolishReopenSession({
    initialConfig: config,
    initialBufferedChunks,
    createStream: createDictationStream,
    onActiveStreamError: (error) => errors.push(error.message),
  })
  return { session, streams, errors }
}

test('without polish a new stream gets the whole take again', async () => {
  const { session, streams, errors } = open(Uint8Array.of(1))
  const started = session.startInitialStream()
  session.ingestChunk(Uint8Array.of(2))
  await streams[0]?.associate()
  await started
  session.ingestChunk(Uint8Array.of(3))
  // Bytes 1 to 3 were already sent and sit in the replay buffer; they go back to the queue, ahead
  // of 4.
  session.reopenWithoutPolish()
  session.ingestChunk(Uint8Array.of(4))
  // The first reopening closed the window, so this call opens no third stream.
  session.reopenWithoutPolish()
  await streams[1]?.associate()
  session.ingestChunk(Uint8Array.of(5))

  expect(streams.map((stream) => [stream.config.polishLevel, stream.heard()])).toEqual([
    [undefined, [1, 2, 3]],
    ['none', [1, 2, 3, 4, 5]],
  ])
  expect(streams[0]?.cancelled).toBe(true)
  // The retired stream is no longer the active one, so its error is dropped.
  streams[0]?.fail(new Error('late'))
  expect(errors).toEqual([])
  const finished = session.finish()
  streams[1]?.answer({ kind: 'text', text: 'hello' })
  expect(await finished).toEqual({ kind: 'text', text: 'hello' })
})

test('a stream that is replaced while it starts is waited for no longer', async () => {
  const { session, streams } = open(Uint8Array.of(1))
  const started = session.startInitialStream()
  session.reopenWithoutPolish()
  await streams[1]?.associate()
  // This start fails while stream 1 is active, so the error is swallowed and `started` waits for
  // the reopening instead.
  await streams[0]?.refuseStart(new Error('cancelled'))
  await started
  expect(streams[1]?.heard()).toEqual([1])
})

test('a replacement that fails ends the take once', async () => {
  const { session, streams, errors } = open()
  const started = session.startInitialStream()
  await streams[0]?.associate()
  await started
  session.reopenWithoutPolish()
  await streams[1]?.refuseStart(new Error('refused'))
  expect(await session.finish()).toMatchObject({ kind: 'failed', error: { message: 'refused' } })
  expect(errors).toEqual(['refused'])
})

test('a take too long to be sent again keeps its polish', async () => {
  const { session, streams } = open()
  const started = session.startInitialStream()
  expect(session.ingestChunk(new Uint8Array(LIMIT_BYTES))).toEqual({ ok: true })
  await streams[0]?.associate()
  await started
  // The replay buffer is full at 524288 bytes and cannot take two more, so it is emptied and the
  // reopening below does nothing.
  session.ingestChunk(Uint8Array.of(1, 2))
  session.reopenWithoutPolish()
  expect(streams).toHaveLength(1)
  expect(session.getAppliedPolishLevel()).toBe('basic')
  expect(session.getTotalAcceptedBytes()).toBe(LIMIT_BYTES + 2)
})

test('rejects audio that overflows the queue before the stream opens', async () => {
  const { session } = open()
  void session.startInitialStream()
  session.ingestChunk(new Uint8Array(LIMIT_BYTES))
  // Exactly 524288 bytes still fit in the queue; two more do not.
  expect(session.ingestChunk(Uint8Array.of(1, 2))).toMatchObject({ ok: false, error: { message: /512 KiB/ } })
  await expect(open(new Uint8Array(LIMIT_BYTES + 1)).session.startInitialStream()).rejects.toThrow('512 KiB')
})

test('after the end was sent, finish reports a broken connection', async () => {
  const { session, streams, errors } = open()
  const started = session.startInitialStream()
  await streams[0]?.associate()
  await started
  const finished = session.finish()
  await Promise.resolve()
  // `finish` has already set the phase to 'ended', so this error skips `onActiveStreamError` and
  // the answer after it still counts.
  streams[0]?.fail(new Error('dictation socket failed'))
  streams[0]?.answer({ kind: 'text', text: 'hello' })
  expect(await finished).toEqual({ kind: 'text', text: 'hello' })
  expect(errors).toEqual([])
})

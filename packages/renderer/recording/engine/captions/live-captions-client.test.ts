import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CAPTION_BATCH_MS } from '../limits'
import type { CaptionStreamEvent, CaptionStreamParameters } from './caption-stream'
import type { CaptionedRecording } from './captions-state'
import { createLiveCaptionsClient } from './live-captions-client'

const SECOND = 16_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function createFakeStream(parameters: CaptionStreamParameters, emit: (event: CaptionStreamEvent) => void) {
  const stream = {
    parameters,
    emit,
    outcome: 'sent' as 'sent' | 'backpressure',
    /** As pairs of start and end, in seconds. */
    heard: [] as number[][],
    endedBy: null as string | null,
    send({ startSample, data }: { startSample: number; data: Uint8Array }) {
      if (stream.outcome === 'sent') stream.heard.push([startSample / SECOND, (startSample + data.length / 2) / SECOND])
      return stream.outcome
    },
    setTranslate: () => true,
    pause: async () => void Object.assign(stream, { endedBy: 'pause' }),
    close: () => void Object.assign(stream, { endedBy: stream.endedBy ?? 'close' }),
  }
  return stream
}

async function startClient() {
  const streams: ReturnType<typeof createFakeStream>[] = []
  let writes = 0
  let recording: CaptionedRecording = {
    ...{ recordingId: 'local-1', channels: 1, captions: undefined, confirmedSampleCount: 0 },
    ...{ capturing: true, paused: false, sealed: false, online: true, language: null, translateTo: null },
  }
  const client = createLiveCaptionsClient({
    read: () => recording,
    persist(captions) {
      recording = { ...recording, captions }
      writes += 1
    },
    open(parameters, emit) {
      const stream = createFakeStream(parameters, emit)
      streams.push(stream)
      return stream
    },
    changed() {},
    awaitPauseDrain: () => undefined,
    onChainRotated() {},
    onError: (error) => expect.unreachable(String(error)),
  })

  async function change(next: Partial<CaptionedRecording> = {}): Promise<void> {
    recording = { ...recording, ...next }
    client.wake()
    await vi.advanceTimersByTimeAsync(0)
  }
  async function emit(event: CaptionStreamEvent): Promise<void> {
    streams.at(-1)?.emit(event)
    await vi.advanceTimersByTimeAsync(0)
  }
  await change()
  return {
    client,
    streams,
    change,
    emit,
    writes: () => writes,
    stored: () => recording.captions,
    ready: () => emit({ kind: 'ready', capTranslate: true }),
    end: (reason: string) => emit({ kind: 'unavailable', reason }),
    say(from: number, to: number): void {
      recording = { ...recording, confirmedSampleCount: Math.max(recording.confirmedSampleCount, to * SECOND) }
      client.audio({ startSample: from * SECOND, data: new Uint8Array((to - from) * SECOND * 2) })
    },
    async gaps() {
      await change()
      return recording.captions?.coverage.gaps.map((gap) => [
        gap.startSample / SECOND,
        gap.endSample / SECOND,
        gap.reason,
      ])
    },
  }
}

test('sends every sample once, and names each stretch that the recogniser missed', async () => {
  const { streams, say, ready, end, change, gaps, client, writes } = await startClient()
  say(0, 2)
  await ready()
  say(1, 3)
  say(1, 2)
  say(4, 5)
  await end('closed')
  say(5, 6)
  say(6, 7)
  await vi.advanceTimersByTimeAsync(1000)
  expect(client.view()).toMatchObject({ status: 'connecting', isOffline: true })
  say(7, 8)
  await change({ online: false })
  say(8, 9)
  await change({ online: true })
  await ready()
  say(9, 10)
  await change({ capturing: false, sealed: true, confirmedSampleCount: 11 * SECOND })

  expect(streams.map(({ parameters, heard }) => [parameters.generation, heard.join(' ')])).toEqual([
    [1, '0,2 2,3 4,5'],
    [2, ''],
    [3, '9,10'],
  ])
  const written = writes()
  expect(await gaps()).toEqual([
    [3, 4, 'interrupted'],
    [5, 7, 'asr-unavailable'],
    [7, 9, 'offline'],
    [10, 11, 'interrupted'],
  ])
  expect([client.view().status, writes()]).toEqual(['stopped', written])
})

test('captions that are refused again as soon as they are open stay offline until they last', async () => {
  const { say, ready, end, client } = await startClient()
  await ready()
  await end('busy')
  await vi.advanceTimersByTimeAsync(1000)
  await ready()
  say(0, 1)
  expect(client.view()).toMatchObject({ status: 'active', isOffline: true })
  await vi.advanceTimersByTimeAsync(10_000)
  say(1, 2)
  expect(client.view().isOffline).toBe(false)
})

test('waits out short backpressure, and gives up a stream that keeps pushing back', async () => {
  const { streams, say, ready, gaps, client } = await startClient()
  await ready()
  const setOutcome = (outcome: string) => Object.assign(streams[0] ?? {}, { outcome })
  setOutcome('backpressure')
  say(0, 1)
  await vi.advanceTimersByTimeAsync(9000)
  setOutcome('sent')
  await vi.advanceTimersByTimeAsync(200)
  setOutcome('backpressure')
  say(1, 2)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([streams[0]?.heard, await gaps(), client.view().status]).toEqual([
    [[0, 1]],
    [[1, 2, 'backpressure']],
    'unavailable',
  ])
})

test('rotates to a new stream with the queued audio, but not for ever', async () => {
  const { streams, say, ready, end, stored, client } = await startClient()
  say(0, 1)
  await end('stream-ended')
  await ready()
  expect(streams[1]).toMatchObject({ parameters: { generation: 1, streamId: stored()?.streamId }, heard: [[0, 1]] })
  expect(stored()?.streamId).toMatch(/^local-.{36}$/)
  for (let count = 0; count < 5; count += 1) await end('stream-ended')
  expect([streams.length, client.view().status]).toEqual([6, 'unavailable'])
})

test('stays blocked after a refusal until it is forced', async () => {
  const { streams, end, change, client } = await startClient()
  await end('no-credits')
  await vi.advanceTimersByTimeAsync(60_000)
  await change()
  expect([streams.length, client.view().status]).toEqual([1, 'blocked'])
  client.wake(true)
  await change()
  expect(streams).toHaveLength(2)
})

test('keeps the stream for a new translation, and starts another after a pause or for a new language', async () => {
  const { streams, ready, change, say, gaps } = await startClient()
  await ready()
  await change({ translateTo: 'de' })
  await change({ language: 'fr' })
  say(0, 1)
  await ready()
  await change({ paused: true })
  await change({ paused: false })
  expect(streams).toMatchObject([
    { endedBy: 'pause' },
    { endedBy: 'pause', heard: [[0, 1]], parameters: { language: 'fr', translateTo: 'de' } },
    { endedBy: null, parameters: { startSample: SECOND } },
  ])
  expect(await gaps()).toEqual([])
})

test('stores a burst of captions at once, only the final ones, and lets nothing older replace one', async () => {
  const { ready, emit, stored, client, writes } = await startClient()
  await ready()
  const written = writes()
  for (const [segmentId, revision, startMs, state, text] of [
    ['b', 2, 900, 'partial', 'later'],
    ['b', 1, 900, 'partial', 'stale'],
    ['a', 1, 100, 'partial', 'fir'],
    ['a', 1, 100, 'final', 'first'],
    ['a', 1, 100, 'partial', 'stale'],
    ['c', 1, 500, 'final', 'replaced'],
    ['c', 1, 500, 'final', 'second'],
  ] as const) {
    await emit({ kind: 'segment', segment: { streamId: 'local-1', revision, segmentId, startMs, state, text } })
  }
  await vi.advanceTimersByTimeAsync(CAPTION_BATCH_MS)
  expect(client.view().segments.map(({ text }) => text)).toEqual(['first', 'second', 'later'])
  expect(stored()?.segments).toMatchObject([{ text: 'first' }, { text: 'second' }])
  expect(writes()).toBe(written + 1)
})

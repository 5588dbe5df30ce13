import { expect, test, vi } from 'vitest'
import type { AudioRecorderEvent } from '../ports/recording-services'
import { createEarlyMicrophone } from './early-microphone'

const chunk = (data: string): AudioRecorderEvent => ({
  type: 'audio_chunk',
  sessionId: 'early',
  data,
  captureReady: true,
})

const createJournal = () => ({ add: vi.fn(), end: vi.fn(async () => {}), moveToHistory: vi.fn(async () => {}) })

test('a take gets what was said before it began, and ends with the early recording', async () => {
  const heard: unknown[] = []
  const early = createEarlyMicrophone((event) => heard.push(event))
  const recorder = {
    kind: 'microphone',
    requiresMicrophonePermission: true,
    isRunning: () => true,
    startRecording: vi.fn(async () => {}),
    stopRecording: vi.fn(async () => undefined),
  } as const
  const source = early.attach(recorder)
  const journal = createJournal()
  early.begin('early', journal)
  expect([chunk('a'), { ...chunk('x'), sessionId: 'other' }, chunk('b')].map(early.keep)).toEqual([true, false, true])
  early.end()
  early.goOn()
  expect(early.keep(chunk('c'))).toBe(true)
  early.end()
  recorder.startRecording.mockRejectedValueOnce(new Error('The microphone does not start'))
  early.goOn()
  early.end()

  await source.startRecording({ sessionId: 'early', collectFinalRecording: false })
  await vi.waitUntil(() => heard.length > 0)
  expect(heard).toEqual(['a', 'b', 'c'].map(chunk))
  expect([journal.add, journal.end].map(({ mock }) => mock.calls.length)).toEqual([3, 1])
  await early.moveToHistory()
  expect(journal.moveToHistory).not.toHaveBeenCalled()
  expect(early.keep(chunk('d'))).toBe(false)
  await source.stopRecording('early')
  expect([recorder.startRecording, recorder.stopRecording].map(({ mock }) => mock.calls.length)).toEqual([3, 3])
})

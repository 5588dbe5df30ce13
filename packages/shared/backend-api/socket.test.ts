import { expect, test } from 'vitest'
import {
  decodeDictationEvent,
  decodeSentencePolishStatus,
  dictationAudioMessage,
  encodeDictationAudio,
  sentencePolishStatusMessage,
} from './dictation-messages'
import { decodeEnvelope, encodeEnvelope, normalizeSocketData } from './socket'
import { buildSocketUrl } from './socket-url'

const bytesOf = (hex: string) => Uint8Array.from(hex.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16))

test('writes the standard proto2 form, fields in ascending order and none that is unset', () => {
  const bytes = encodeEnvelope({ messageId: 280, requestId: 'r', timestamp: 1_700_000_000_000, error: -1 })
  expect(bytes).toEqual(bytesOf('0898021a01722080d095ffbc31280138ffffffffffffffffff01'))
})

test('carries audio in an envelope that owns its bytes', () => {
  const audioData = Uint8Array.of(1, 2, 3)
  const frame = encodeDictationAudio({ dictationSessionId: 's', seq: 2 ** 40, audioData }, { clientId: 'c' })
  const envelope = decodeEnvelope(frame)
  frame.fill(0)
  expect(envelope).toEqual({
    messageId: 281,
    clientId: 'c',
    timestamp: expect.any(Number),
    version: 1,
    data: expect.any(Uint8Array),
  })
  expect(dictationAudioMessage.decode(envelope.data ?? new Uint8Array())).toEqual({
    dictationSessionId: 's',
    seq: 2 ** 40,
    audioData,
  })
})

test.each([
  { frame: 'no bytes, so no messageId', hex: '' },
  { frame: 'a text longer than the frame', hex: '08011a7f61' },
  { frame: 'an unfinished number', hex: '08ff' },
])('refuses $frame', ({ hex }) => {
  expect(() => decodeEnvelope(bytesOf(hex))).toThrow()
})

test('skips fields it does not know, but not the lack of a required one', () => {
  expect(decodeEnvelope(bytesOf('0801fa0603616263'))).toEqual({ messageId: 1 })
  expect(() => decodeDictationEvent(bytesOf('0a057265616479'))).toThrow('dictationSessionId')
})

test.each([
  {
    push: { sessionId: ' s ', status: 3, polishedText: 'Hi.' },
    signal: { sessionId: 's', status: 3, polishedText: 'Hi.' },
  },
  { push: { sessionId: 's', status: 3 }, signal: { sessionId: 's', status: 3 } },
  { push: { sessionId: 's', status: -1, polishedText: 'x' }, signal: { sessionId: 's', status: -1 } },
  { push: { sessionId: 's', status: 2 }, signal: null },
  { push: { sessionId: '  ', status: 3 }, signal: null },
])('reads the polish push $push', ({ push, signal }) => {
  expect(decodeSentencePolishStatus(sentencePolishStatusMessage.encode(push))).toEqual(signal)
})

test('a damaged polish push is not a signal', () => {
  expect(decodeSentencePolishStatus(bytesOf('0a7f'))).toBeNull()
})

test('reads exactly the bytes of a frame, in any form the socket provides', async () => {
  const memory = Uint8Array.of(0, 1, 2, 3)
  expect(await normalizeSocketData(memory.subarray(1, 3))).toEqual(Uint8Array.of(1, 2))
  expect(await normalizeSocketData(memory.buffer)).toEqual(memory)
  expect(await normalizeSocketData(new Blob([memory]))).toEqual(memory)
  expect(await normalizeSocketData('text')).toBeNull()
})

test.each([
  ['https://host.test/tessaloom/api/', 'wss://host.test/tessaloom/websocket?platform=desktop&schema=2'],
  ['http://127.0.0.1:81/api?x=1#y', 'ws://127.0.0.1:81/websocket?platform=desktop&schema=2'],
  ['https://host.test/xapi', 'wss://host.test/websocket?platform=desktop&schema=2'],
])('the socket of %s', (apiBaseUrl, url) => {
  expect(buildSocketUrl(apiBaseUrl, { platform: 'desktop', schema: '2' })).toBe(url)
})

import { expect, test } from 'vitest'
import {
  DICTATION_MESSAGE_ID,
  dictationEventMessage,
  dictationStartMessage,
  dictationStartResponse,
  sentencePolishStatusMessage,
} from '#shared/backend-api/dictation-messages'
import type { BackendSttConfig } from '../ports/recording-services'
import { createBackendDictation, normalizeBackendAsrLanguage } from './backend-dictation-stream'
import { createFakeSocket } from './fake-socket.fixture'
import { createPolishSignals } from './polish-signals'
import { createSentencePolish } from './sentence-polish'

const { DICTATION_START, DICTATION_CANCEL, DICTATION_EVENT } = DICTATION_MESSAGE_ID
const config: BackendSttConfig = {
  provider: 'backend',
  authToken: 'secret',
  apiBaseUrl: 'https://host.test/tessaloom/api',
  clientId: 'c',
  language: 'eng',
  isLanguageChosen: true,
}

async function openStream() {
  const line = createFakeSocket()
  const opened: unknown[] = []
  const signals = createPolishSignals()
  const polish = createSentencePolish({
    signals,
    log: { info() {}, warn() {}, error() {} },
    // The text must arrive over the socket.
    fetch: () => new Promise(() => {}),
  })
  const createStream = createBackendDictation({
    polish,
    signals,
    createSocket(...args) {
      opened.push(args)
      return line.createSocket()
    },
  })
  const stream = createStream(config, () => {})
  const started = stream.start()
  expect(() => stream.sendAudio(new Uint8Array(2))).toThrow('Backend dictation stream is not associated')
  await line.open()
  const data = dictationStartResponse.encode({ dictationSessionId: 's1', provider: 'test' })
  await line.receive({ messageId: DICTATION_START, requestId: line.sent(0).requestId, data })
  await started
  const tell = (eventType: string) =>
    line.receive({
      messageId: DICTATION_EVENT,
      data: dictationEventMessage.encode({ eventType, dictationSessionId: 's1' }),
    })
  await tell('ready')
  return { line, opened, stream, tell }
}

test('sends the token only as the subprotocol, and the pushed text ends the dictation', async () => {
  const { line, opened, stream, tell } = await openStream()
  expect(opened).toEqual([['wss://host.test/tessaloom/websocket?platform=desktop', 'x-access-token_secret']])
  expect(dictationStartMessage.decode(line.sent(0).data ?? new Uint8Array())).toMatchObject({
    language: 'en',
    isLanguageChosen: true,
    polishLevel: 'basic',
  })
  const result = stream.finish()
  // The push may overtake the acceptance.
  const data = sentencePolishStatusMessage.encode({ sessionId: 's1', status: 3, polishedText: 'Hello.' })
  await line.receive({ messageId: 14, data })
  await tell('submitted')
  expect(await result).toEqual({ kind: 'text', text: 'Hello.' })
})

test('an abort cancels the dictation on the backend before it resolves', async () => {
  const { line, stream } = await openStream()
  const controller = new AbortController()
  const result = stream.finish(controller.signal)
  controller.abort()
  const { messageId, requestId } = line.sent(-1)
  expect(messageId).toBe(DICTATION_CANCEL)
  await line.receive({ messageId, requestId })
  expect(await result).toMatchObject({ kind: 'failed', error: { message: 'dictation cancelled' } })
})

test.each([
  ['', 'en', 'zh-Hans'],
  [' ENG ', 'zh-TW', 'en'],
  ['zho', 'zh-TW', 'zh-Hant'],
  ['yue', 'zh-CN', 'yue'],
])('the language "%s" of an application in %s is sent as %s', (language, appLocale, tag) => {
  expect(normalizeBackendAsrLanguage(language, appLocale)).toBe(tag)
})

import { chmodSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { pcmToWav } from '#shared/audio/wav'
import type { BackendSttConfig, RecognitionResult, SttConfig } from '../ports/recording-services'
import { createTranscriptionService } from './transcription-service'

const backend: BackendSttConfig = {
  provider: 'backend',
  authToken: 't',
  apiBaseUrl: 'https://host.test/api',
  clientId: 'c',
  language: 'eng',
}
const qwen: SttConfig = { provider: 'qwen', apiKey: 'd', language: 'en', enableItn: true }
const elevenlabs: SttConfig = { provider: 'elevenlabs', apiKey: 'e', languageCode: 'eng' }
const appleSpeech: SttConfig = { provider: 'apple_speech' }

let folder = ''
let temporaryDirectory = ''
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'tools-'))
  temporaryDirectory = mkdtempSync(path.join(tmpdir(), 'audio-'))
})
afterEach(() => {
  // Whatever happens, no recording stays behind.
  expect(readdirSync(temporaryDirectory)).toEqual([])
  rmSync(folder, { recursive: true })
  rmSync(temporaryDirectory, { recursive: true })
})

function writeProgram(script: string): string {
  const file = path.join(folder, 'program')
  writeFileSync(file, script)
  chmodSync(file, 0o755)
  return file
}

function setUp({ program = '/nowhere', answer = () => Response.json({}) } = {}) {
  const uploads: unknown[][] = []
  const requests: Request[] = []
  const service = createTranscriptionService({
    temporaryDirectory,
    startHelperProcess,
    resolveDarwinHelperBinaryPath: () => program,
    afconvert: program,
    elevenLabsUrl: 'https://eleven.test/',
    dashScopeUrl: 'https://dash.test/',
    log: { info() {}, warn() {}, error() {} },
    fetch: async (input, init) => {
      requests.push(new Request(input, init))
      return answer()
    },
    polish: {
      async transcribeM4a(...args): Promise<RecognitionResult> {
        uploads.push(args)
        return { kind: 'empty' }
      },
    },
  })
  return { service, uploads, requests }
}

test('a whole take goes to the backend as M4A, with its length', async () => {
  const { service, uploads } = setUp({ program: writeProgram('#!/bin/sh\ncp "$5" "$6"') })
  await service.transcribeSavedAudio(pcmToWav(new Uint8Array(48_000)), 'wav', backend)
  expect(uploads[0]?.slice(1)).toEqual([backend, undefined, 1500])
  expect(uploads[0]?.[0]).toHaveLength(48_044)
})

test.each([
  {
    case: 'a failed conversion',
    script: '#!/bin/sh\necho " no disk " >&2; exit 3',
    config: backend,
    message: 'afconvert exited with code 3: no disk',
  },
  {
    case: 'a recogniser without a result',
    script: '#!/bin/sh\nexit 0',
    config: appleSpeech,
    message: 'Speech transcriber exited with code 0 without result',
  },
  {
    case: 'a recogniser that fails',
    script: `#!/bin/sh\necho '{"type":"error"}'`,
    config: appleSpeech,
    message: 'Speech transcriber failed (exit 0)',
  },
])('$case has its own message', async ({ script, config, message }) => {
  const { service } = setUp({ program: writeProgram(script) })
  const result = await service.transcribeAudio(new Uint8Array(2), config)
  expect(result).toMatchObject({ kind: 'failed', error: { message } })
})

test('the local recogniser gets a file and returns its text', async () => {
  const script = `#!${process.execPath}
    console.log('{"type":"status","state":"ready"}')
    process.stdin.on('data', (line) => {
      const { path } = JSON.parse(line)
      console.log(JSON.stringify({ type: 'transcription', text: String(require('fs').statSync(path).size) }))
    })`
  const { service } = setUp({ program: writeProgram(script) })
  expect(await service.transcribeAudio(new Uint8Array(2), appleSpeech)).toEqual({ kind: 'text', text: '46' })
})

test('an abort ends the recogniser', async () => {
  const { service } = setUp({ program: writeProgram('#!/bin/sh\nexec sleep 60') })
  const controller = new AbortController()
  const result = service.transcribeAudio(new Uint8Array(2), appleSpeech, controller.signal)
  controller.abort()
  expect(await result).toMatchObject({ kind: 'failed', error: { message: 'Transcription aborted' } })
})

test('the cloud services get the samples in their own forms', async () => {
  const pcm = Uint8Array.of(1, 2)
  const dash = setUp({ answer: () => Response.json({ choices: [{ message: { content: 'hello' } }] }) })
  expect(await dash.service.transcribeAudio(pcm, qwen)).toEqual({ kind: 'text', text: 'hello' })
  expect(dash.requests[0]?.url).toBe('https://dash.test/compatible-mode/v1/chat/completions')
  expect(await dash.requests[0]?.json()).toMatchObject({
    messages: [{ content: [{ input_audio: { data: 'data:audio/L16;rate=16000;base64,AQI=' } }] }],
    asr_options: { enable_itn: true, language: 'en' },
  })

  const eleven = setUp({ answer: () => Response.json({ text: ' ' }) })
  expect(await eleven.service.transcribeAudio(pcm, elevenlabs)).toEqual({ kind: 'empty' })
  const form = await eleven.requests[0]?.formData()
  expect([form?.get('model_id'), form?.get('language_code')]).toEqual(['scribe_v2', 'eng'])
})

test.each([
  { answer: () => new Response('', { status: 401 }), message: 'Qwen ASR request failed (401)' },
  { answer: () => Response.json({ choices: [] }), message: 'Qwen ASR returned unexpected response format' },
])('a refusal is reported as "$message"', async ({ answer, message }) => {
  const result = await setUp({ answer }).service.transcribeAudio(new Uint8Array(2), qwen)
  expect(result).toMatchObject({ kind: 'failed', error: { message } })
})

test('saved audio has to be usable by the provider', async () => {
  const { service } = setUp()
  const [m4a, wav] = await Promise.all([
    service.transcribeSavedAudio(new Uint8Array(9), 'm4a', qwen),
    service.transcribeSavedAudio(pcmToWav(new Uint8Array(0)), 'wav', backend),
  ])
  expect(m4a).toMatchObject({ error: { message: 'M4A voice input is not supported by STT provider qwen.' } })
  expect(wav).toMatchObject({ error: { message: 'Saved WAV audio is invalid or empty.' } })
})

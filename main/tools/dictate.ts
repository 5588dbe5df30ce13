// Sends a take to the backend in TESSALOOM_API_URL and prints nothing but its text.
//
//   npm run dictate -- FILE.wav    streams a recording, at its own pace
//   npm run dictate                streams what is spoken into the microphone until Enter
//
//   --batch                        sends the whole recording in one upload instead
//
// What was spoken into the microphone and found no text is kept as a file, to be sent again.
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createHelperLookup } from '#main/lib/helper-lookup'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { createNativeAudioRecorderService } from '#main/voice-input/capture/native-audio-recorder'
import { createFailedAudioStore } from '#main/voice-input/history/failed-audio-store'
import type { BackendSttConfig } from '#main/voice-input/ports/recording-services'
import { createSpeechServices } from '#main/voice-input/speech/speech-services'
import { encodeWavHeader, wavToPcm } from '#shared/audio/wav'
import { readOptions } from '../../scripts/options.mjs'
import { silentLog, startDeveloperTake, TakeFailedError } from './developer-take'
import { createRecordedSource } from './recorded-source'

const platform = { os: 'mac', nativeOs: 'linux', osVersion: '', isPackaged: false } as const
const helpers = createHelperLookup({ platform, appPath: process.cwd(), log: silentLog })
const speech = createSpeechServices({
  helpers,
  env: process.env,
  isPackaged: false,
  temporaryDirectory: tmpdir(),
  log: silentLog,
})

async function readPcm(file: string): Promise<Uint8Array> {
  const wav = await readFile(file)
  const pcm = wavToPcm(wav)
  const isVoiceFormat = wav.subarray(20, 36).equals(encodeWavHeader(0).subarray(20, 36))
  if (pcm === null || !isVoiceFormat) throw new Error(`${file} is no WAV file of 16 kHz, 16 bit, one channel`)
  return pcm
}

async function upload(pcm: Uint8Array, config: BackendSttConfig): Promise<string> {
  const result = await speech.transcription.transcribeAudio(pcm, config)
  if (result.kind === 'failed') throw result.error
  return result.kind === 'text' ? result.text : ''
}

function stream(pcm: Uint8Array, config: BackendSttConfig): Promise<string> {
  const take = startDeveloperTake(speech, config, (workflow) =>
    createRecordedSource({
      pcm,
      onChunk: (base64) => workflow.ingestAudioChunk(base64, true),
      onEnd: () => workflow.stop(),
    }),
  )
  return take.text
}

async function listen(config: BackendSttConfig): Promise<string> {
  const recorder = createNativeAudioRecorderService({
    platform,
    resolveDarwinHelperBinaryPath: helpers.resolveDarwinHelperBinaryPath,
    startHelperProcess,
    onStatusChange() {},
    onEvent(event) {
      if (event.type === 'audio_chunk') take.workflow.ingestAudioChunk(event.data, event.captureReady)
      if (event.type === 'error') take.workflow.handleCaptureFailure(event.sessionId)
    },
  })
  recorder.start()
  const take = startDeveloperTake(speech, config, () => recorder)
  void once(process.stdin, 'data').then(() => take.workflow.stop())
  try {
    return await take.text
  } catch (error) {
    throw error instanceof TakeFailedError ? await keepAudio(error) : error
  } finally {
    recorder.stop()
    process.stdin.destroy()
  }
}

async function keepAudio(error: TakeFailedError): Promise<Error> {
  const userDataFolder = path.join(tmpdir(), 'tessaloom-dictate')
  const asset =
    error.audio && (await createFailedAudioStore({ userDataFolder, reportWarning() {} }).saveAudio(error.audio))
  if (!asset) return error
  const file = path.join(userDataFolder, 'voice-input-failed-audio', `${asset.id}.${asset.format}`)
  return new Error(`${error.message}\nThe take is kept in ${file}`)
}

async function main(): Promise<void> {
  const { values, positionals } = readOptions({ batch: { type: 'boolean' } }, () => true)
  const [file] = positionals
  const apiBaseUrl = process.env.TESSALOOM_API_URL
  if (!apiBaseUrl) throw new Error('TESSALOOM_API_URL names no backend')
  const config: BackendSttConfig = {
    provider: 'backend',
    apiBaseUrl,
    authToken: 'dev-dictate',
    clientId: 'dictate',
    language: process.env.TESSALOOM_STT_LANGUAGE?.trim() || 'eng',
    polishLevel: 'none',
  }
  if (file === undefined) console.log(await listen(config))
  else console.log(await (values.batch ? upload : stream)(await readPcm(file), config))
}

main().catch((error: Error) => {
  console.error(error.message)
  process.exitCode = 1
})

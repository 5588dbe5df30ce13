import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { API_CODE } from '#shared/backend-api/codes'
import { getPolishStatus, polishSentence } from '#shared/backend-api/sentence-polish'
import type { CallRoutes } from '../http/call-routes'
import { ApiRefusal } from '../http/refusals'
import { MAX_DICTATION_SECONDS } from '../web/app-config'
import type { StartRecognition } from './recogniser'
import { describeBytes, type SpeechJobs } from './speech-jobs'

interface PolishOptions {
  readonly jobs: SpeechJobs
  readonly startRecognition: StartRecognition | null
}

export function addPolishCalls(routes: CallRoutes, { jobs, startRecognition }: PolishOptions): void {
  routes.answer(polishSentence, async ({ account, form, file }) => {
    const rule = jobs.takeRule(account.name)
    if (rule?.code !== undefined) throw new ApiRefusal(rule.code)
    const sessionId = randomUUID()
    const isHeard = startRecognition !== null && rule?.text === undefined
    const { text } = isHeard ? await recogniseFile(file.path, startRecognition) : { text: null }
    const heard = Promise.resolve(text).then((words) => words ?? describeBytes(file.size))
    void jobs.start({ account: account.name, sessionId, level: form.polishLevel, rule, heard })
    return jobs.stateOf(account.name, sessionId)
  })

  routes.answer(getPolishStatus, ({ account, query }) => jobs.stateOf(account.name, query.sessionId))
}

/** Returns once the file has been read; the text follows. */
async function recogniseFile(
  file: string,
  startRecognition: StartRecognition,
): Promise<{ text: Promise<string | null> }> {
  const recognition = startRecognition()
  try {
    await decodeAudio(file, recognition.write)
    return { text: recognition.finish() }
  } catch (error) {
    recognition.cancel()
    if (isMissingProgram(error)) return { text: Promise.resolve(null) }
    throw error
  }
}

function isMissingProgram(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ENOENT'
}

const MAX_PCM_BYTES = MAX_DICTATION_SECONDS * 16_000 * 2

/** Any recording as 16-bit mono PCM at 16 kHz, as long as a dictation may be. */
function decodeAudio(file: string, onPcm: (pcm: Buffer) => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const form = ['-f', 's16le', '-ar', '16000', '-ac', '1']
    const decoder = spawn('ffmpeg', ['-loglevel', 'error', '-i', file, ...form, '-'], {
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    let size = 0
    decoder.stdout.on('data', (pcm: Buffer) => {
      size += pcm.length
      if (size <= MAX_PCM_BYTES) {
        onPcm(pcm)
        return
      }
      reject(new ApiRefusal(API_CODE.polishAudioTooLong, 'The recording is too long'))
      decoder.kill()
    })
    decoder.on('error', reject)
    decoder.on('close', (code) => {
      if (code === 0) resolve()
      else reject(new ApiRefusal(API_CODE.audioFormatUnsupported, 'The recording cannot be decoded'))
    })
  })
}

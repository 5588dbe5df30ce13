import { BackendTranscriptionHttpError } from '#main/backend-client/backend-errors'
import { createTimeoutSignal } from '#shared/async/timeout-signal'
import { callUrl } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { type Polish, polishSentence } from '#shared/backend-api/sentence-polish'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import { DictationServerError } from './dictation-errors'
import { isAudioDurationLikelyAtLimit } from './duration-limit'
import {
  type PolishObserver,
  type PolishStatusOptions,
  polishHeaders,
  readSentencePolishResponse,
  waitForPolishedText,
} from './polish-status'
import { recognitionFailed, recognitionText } from './recognition-result'

const POLL_MAX_DURATION_MS = 5 * 60 * 1000
const POLL_TIMEOUT_MESSAGE = 'Backend polish timeout'

export interface SentencePolish {
  /** Uploads a finished take and waits for its text. */
  transcribeM4a(
    m4a: Uint8Array,
    config: BackendSttConfig,
    signal?: AbortSignal,
    durationMs?: number,
  ): Promise<RecognitionResult>
  /** Waits for the text of a session that the backend has accepted. */
  pollSentencePolishStatus(
    sessionId: string,
    config: BackendSttConfig,
    signal?: AbortSignal,
    observer?: PolishObserver,
  ): Promise<string>
}

function uploadForm(m4a: Uint8Array, { polishLevel = 'basic', inputDevice }: BackendSttConfig): FormData {
  const form = new FormData()
  form.append('file', new Blob([m4a as Uint8Array<ArrayBuffer>], { type: 'audio/mp4' }), 'recording.m4a')
  form.append('polishLevel', polishLevel)
  form.append('ime', 'true')
  if (inputDevice) form.append('inputDevice', inputDevice)
  return form
}

/** The backend only says "too long" here; audio at the limit ends with the same code as a live dictation does. */
function normalizeUploadError(error: unknown, config: BackendSttConfig, durationMs: number | undefined): unknown {
  const isTooLong = error instanceof DictationServerError && error.code === API_CODE.polishAudioTooLong
  if (!isTooLong || !isAudioDurationLikelyAtLimit(durationMs, config.maxDurationSeconds)) return error
  return new DictationServerError(API_CODE.dictationDurationLimit)
}

/** The backend's transcription of whole takes, and the wait for its polished texts. */
export function createSentencePolish(options: PolishStatusOptions): SentencePolish {
  const { log } = options

  async function upload(m4a: Uint8Array, config: BackendSttConfig, signal: AbortSignal): Promise<Polish | null> {
    const url = callUrl(config.apiBaseUrl, polishSentence)
    const body = uploadForm(m4a, config)
    log.info('voice-input', 'backend polish uploading', { m4aBytes: m4a.length, url })
    const response = await options.fetch(url, { method: 'POST', headers: polishHeaders(config), body, signal })
    if (response.ok) return readSentencePolishResponse(await response.json())
    log.error('voice-input', 'backend polish upload failed', { status: response.status })
    throw new BackendTranscriptionHttpError('upload', response.status)
  }

  async function transcribe(
    m4a: Uint8Array,
    config: BackendSttConfig,
    signal: AbortSignal,
    durationMs: number | undefined,
  ): Promise<string> {
    const polish = await upload(m4a, config, signal).catch((error) => {
      throw normalizeUploadError(error, config, durationMs)
    })
    if (polish === null) return ''
    const { sessionId, status, polishedText = '' } = polish
    log.info('voice-input', 'backend polish upload success', { sessionId, status })
    if (status === 'failed') throw new Error('Backend polish failed immediately')
    if (status !== 'complete') return waitForPolishedText(sessionId, config, signal, options)
    log.info('voice-input', 'backend polish synchronous result', { textLength: polishedText.length })
    return polishedText
  }

  /** A slow computer needs about as long for a whole take as its speaker did. */
  async function limited(parent: AbortSignal | undefined, run: (signal: AbortSignal) => Promise<string>, takeMs = 0) {
    const { signal, dispose } = createTimeoutSignal(parent, POLL_MAX_DURATION_MS + takeMs, POLL_TIMEOUT_MESSAGE)
    try {
      return await run(signal)
    } finally {
      dispose()
    }
  }

  return {
    async transcribeM4a(m4a, config, parent, durationMs) {
      try {
        const run = (signal: AbortSignal) => transcribe(m4a, config, signal, durationMs)
        return recognitionText(await limited(parent, run, durationMs))
      } catch (error) {
        return recognitionFailed(error)
      }
    },
    pollSentencePolishStatus: (sessionId, config, parent, observer) =>
      limited(parent, (signal) => waitForPolishedText(sessionId, config, signal, options, observer)),
  }
}

import type { CreateSocket } from '#shared/backend-api/socket'
import { buildAccessTokenProtocol, buildSocketUrl } from '#shared/backend-api/socket-url'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import { createDictationSession, type DictationLifecycleEvent } from './dictation-session'
import type { PolishSignals } from './polish-signals'
import type { PolishObserver } from './polish-status'
import { recognitionFailed, recognitionText } from './recognition-result'
import type { SentencePolish } from './sentence-polish'

/** Turns the audio of one take into text while it is spoken. */
export interface DictationStream {
  /** Resolves once the other side takes audio. */
  start(): Promise<void>
  sendAudio(pcm: Uint8Array): void
  /** Ends the audio and waits for the text. Never rejects. */
  finish(signal?: AbortSignal): Promise<RecognitionResult>
  cancel(): Promise<void>
}

export interface DictationStreamObserver extends PolishObserver {
  /** Called again when the backend is ready; only the first call knows the limit. */
  onSessionAssociated?(sessionId: string, provider: string, maxDurationSeconds?: number): void
  onEndSent?(): void
  onSubmitted?(): void
}

export type CreateDictationStream = (
  config: BackendSttConfig,
  /** Called for failures that neither `start` nor `finish` reports. */
  onError: (error: Error) => void,
  observer?: DictationStreamObserver,
) => DictationStream

/** Settings keep ISO 639-3 codes. */
const ISO_639_3_TO_SERVER: Record<string, string> = {
  zho: 'zh-Hans',
  cmn: 'zh-Hans',
  eng: 'en',
  jpn: 'ja',
  kor: 'ko',
  ind: 'id',
  spa: 'es',
  por: 'pt',
  deu: 'de',
  fra: 'fr',
  fil: 'fil',
  msa: 'ms',
  tha: 'th',
  ara: 'ar',
}

/** Settings know one Chinese; it is written in the script that the application uses. */
export function normalizeBackendAsrLanguage(language: string, appLocale?: string): string {
  const code = language.trim() || 'zho'
  const named = ISO_639_3_TO_SERVER[code.toLowerCase()] ?? code
  return named === 'zh-Hans' && appLocale === 'zh-TW' ? 'zh-Hant' : named
}

function report(event: DictationLifecycleEvent, observer: DictationStreamObserver): void {
  switch (event.type) {
    case 'session_associated':
      observer.onSessionAssociated?.(event.sessionId, event.provider, event.maxDurationSeconds)
      break
    case 'ready':
      observer.onSessionAssociated?.(event.sessionId, event.provider)
      break
    case 'end_sent':
      observer.onEndSent?.()
      break
    case 'submitted':
      observer.onSubmitted?.()
      break
  }
}

export interface BackendDictationOptions {
  readonly polish: SentencePolish
  readonly signals: PolishSignals
  readonly createSocket: CreateSocket
}

/** Streams takes to the backend, which answers with the polished text. */
export function createBackendDictation({ polish, signals, createSocket }: BackendDictationOptions) {
  const createBackendDictationStream: CreateDictationStream = (config, onError, observer = {}) => {
    const session = createDictationSession({
      url: buildSocketUrl(config.apiBaseUrl, { platform: 'desktop' }),
      protocol: buildAccessTokenProtocol(config.authToken),
      clientId: config.clientId,
      polishLevel: config.polishLevel ?? 'basic',
      inputDevice: config.inputDevice,
      isLanguageChosen: config.isLanguageChosen,
      createSocket,
      onError,
      onLifecycle: (event) => report(event, observer),
      onSentencePolishStatus: ({ sessionId, ...push }) => signals.notifySentencePolishStatus(sessionId, push),
    })
    let isAssociated = false
    let cancellation: Promise<void> | null = null

    /** The backend is notified once; later calls share that result. */
    function cancel(): Promise<void> {
      cancellation ??= session.cancel()
      return cancellation
    }

    async function readText(signal: AbortSignal | undefined): Promise<string> {
      signal?.throwIfAborted()
      const submission = await session.finish()
      if (submission.kind === 'empty') return ''
      return polish.pollSentencePolishStatus(submission.sessionId, config, signal, observer)
    }

    return {
      async start() {
        await session.start(normalizeBackendAsrLanguage(config.language, config.getClientMeta?.().appLocale))
        isAssociated = true
      },
      sendAudio(pcm) {
        if (!isAssociated) throw new Error('Backend dictation stream is not associated')
        session.sendAudio(pcm)
      },
      async finish(signal) {
        const cancelNow = () => void cancel().catch(() => {})
        signal?.addEventListener('abort', cancelNow, { once: true })
        try {
          return recognitionText(await readText(signal))
        } catch (error) {
          if (!signal?.aborted) return recognitionFailed(error)
          return recognitionFailed(
            await cancel().then(
              () => error,
              (failure) => failure,
            ),
          )
        } finally {
          signal?.removeEventListener('abort', cancelNow)
          session.close()
        }
      },
      cancel,
    }
  }

  return createBackendDictationStream
}

import { randomUUID } from 'node:crypto'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import {
  DICTATION_EMPTY_RESULT_CODE,
  DICTATION_MESSAGE_ID,
  decodeDictationEvent,
  decodeDictationStartResponse,
  decodeSentencePolishStatus,
  encodeDictationAudio,
  encodeDictationCancel,
  encodeDictationEnd,
  encodeDictationStart,
  type PBDictationEventMessage,
  SENTENCE_POLISH_STATUS_MESSAGE_ID,
  type SentencePolishSignal,
} from '#shared/backend-api/dictation-messages'
import type { CreateSocket, PBWebSocketMessage } from '#shared/backend-api/socket'
import { createKeyedTimers } from '#shared/state/keyed-timers'
import { createAudioFrameQueue } from './audio-frame-queue'
import { DictationServerError } from './dictation-errors'
import { type DictationSocket, openDictationSocket } from './dictation-socket'

const BACKPRESSURE_RETRY_MS = 50
const START_TIMEOUT_MS = 15_000
const AUDIO_DRAIN_TIMEOUT_MS = 15_000
const FINISH_TIMEOUT_MS = 15_000
const CANCEL_TIMEOUT_MS = 5000

interface DictationAssociation {
  readonly sessionId: string
  readonly provider: string
  readonly maxDurationSeconds?: number
}

export type DictationLifecycleEvent =
  | ({ readonly type: 'session_associated' } & DictationAssociation)
  | { readonly type: 'ready'; readonly sessionId: string; readonly provider: string }
  | { readonly type: 'end_sent' }
  | { readonly type: 'submitted' }

type DictationFinish =
  | { readonly kind: 'submitted'; readonly sessionId: string }
  /** The backend recognised nothing. */
  | { readonly kind: 'empty' }

export interface DictationSessionOptions {
  readonly url: string
  readonly protocol?: string
  readonly clientId?: string
  readonly polishLevel?: string
  readonly inputDevice?: string
  readonly isLanguageChosen?: boolean
  readonly createSocket: CreateSocket
  /** Called for a failure that no pending operation reported. */
  onError?(error: Error): void
  onLifecycle?(event: DictationLifecycleEvent): void
  onSentencePolishStatus?(signal: SentencePolishSignal): void
}

export interface DictationSession {
  /** Resolves once the backend has associated the dictation; audio is taken from then on. */
  start(language: string): Promise<DictationAssociation>
  /** Takes 16 kHz 16-bit mono PCM; throws when it cannot. */
  sendAudio(pcm: Uint8Array): void
  /** Ends the audio. Afterwards the socket stays open for the polished text, until `close`. */
  finish(): Promise<DictationFinish>
  cancel(): Promise<void>
  close(): void
}

type Phase =
  'idle' | 'starting' | 'streaming' | 'draining' | 'awaitingSubmit' | 'awaitingPolish' | 'cancelling' | 'terminal'

const toError = (value: unknown, message: string) => (value instanceof Error ? value : new Error(message))

/** One streamed dictation over one websocket. It is used once and never reconnects. */
export function createDictationSession(options: DictationSessionOptions): DictationSession {
  const { clientId } = options
  const timers = createKeyedTimers<'start' | 'drain' | 'finish' | 'cancel' | 'pump'>()
  const audio = createAudioFrameQueue()
  const startRequestId = randomUUID()
  const cancelRequestId = randomUUID()

  let socket: DictationSocket | null = null
  let starting: Deferred<DictationAssociation> | null = null
  let finishing: Deferred<DictationFinish> | null = null
  let cancelling: Deferred<void> | null = null
  let association: DictationAssociation | null = null
  let readyEvent: PBDictationEventMessage | null = null
  let readyPublished = false
  let endSent = false
  let awaitingPolish = false
  let terminal = false
  let sequence = 0

  function getPhase(): Phase {
    if (terminal) return 'terminal'
    if (cancelling) return 'cancelling'
    if (awaitingPolish) return 'awaitingPolish'
    if (starting) return 'starting'
    if (finishing) return endSent ? 'awaitingSubmit' : 'draining'
    return association ? 'streaming' : 'idle'
  }

  /** The only way to end: clears timers, closes the socket, and settles pending operations with the reason. */
  function end(reason: Error): void {
    terminal = true
    timers.clearAll()
    audio.clear()
    socket?.close()
    const pending = [starting, finishing, cancelling]
    starting = finishing = cancelling = null
    for (const operation of pending) operation?.reject(reason)
  }

  /** Each failure is reported once: to the pending operations, else to `onError`. */
  function fail(error: Error): void {
    if (terminal) return
    const isPending = starting !== null || finishing !== null || cancelling !== null
    end(error)
    if (!isPending) options.onError?.(error)
  }

  const failTransport = (message: string) => fail(socket?.transportError(message) ?? new Error(message))

  function settleCancel(error: Error | null): void {
    const cancel = cancelling
    cancelling = null
    end(error ?? new Error('dictation cancelled'))
    if (error) cancel?.reject(error)
    else cancel?.resolve()
  }

  /** Hands waiting frames to the socket as long as it takes them, and the end of the audio after the last one. */
  function pump(): void {
    const phase = getPhase()
    if (!association || !readyPublished || phase === 'cancelling' || phase === 'terminal' || !socket?.isOpen()) return
    const { sessionId: dictationSessionId } = association
    while (!audio.isEmpty() && !socket.isCongested()) {
      const audioData = audio.next() as Uint8Array
      sequence += 1
      const frame = encodeDictationAudio({ dictationSessionId, seq: sequence, audioData }, { clientId })
      socket.send(frame)
    }
    if (audio.isEmpty()) {
      timers.clear('pump')
      if (phase === 'draining') sendEnd(dictationSessionId)
    } else if (!timers.has('pump')) {
      timers.set('pump', BACKPRESSURE_RETRY_MS, () => orFail(pump, 'dictation audio send failed'))
    }
  }

  function sendEnd(dictationSessionId: string): void {
    socket?.send(encodeDictationEnd({ dictationSessionId }, { clientId }))
    options.onLifecycle?.({ type: 'end_sent' })
    timers.clear('drain')
    endSent = true
    timers.set('finish', FINISH_TIMEOUT_MS, () =>
      failTransport(`dictation finish timed out after ${FINISH_TIMEOUT_MS}ms`),
    )
  }

  function enqueue(frame: Uint8Array): void {
    if (!audio.push(frame)) throw new Error('Dictation audio queue exceeded 512 KiB')
    pump()
  }

  function orFail(step: () => void, failure: string): void {
    try {
      step()
    } catch (error) {
      fail(toError(error, failure))
    }
  }

  // Whatever is thrown while a message is handled ends the dictation with that error.

  function associate(data: Uint8Array | undefined): void {
    if (data === undefined) throw new Error('dictation start response missing data')
    const { dictationSessionId: sessionId, provider, ...reply } = decodeDictationStartResponse(data)
    if (!sessionId || !provider) throw new Error('dictation start response is incomplete')
    const maxDurationSeconds = Math.floor(reply.maxDurationSeconds ?? 0)
    association = { sessionId, provider, ...(maxDurationSeconds > 0 && { maxDurationSeconds }) }
    options.onLifecycle?.({ type: 'session_associated', ...association })
    if (readyEvent && readyEvent.dictationSessionId !== sessionId) {
      throw new Error('dictation ready session does not match start response')
    }
    timers.clear('start')
    starting?.resolve(association)
    starting = null
    publishReady()
  }

  /** "ready" may come before the start reply; audio flows once both are there. */
  function publishReady(): void {
    const phase = getPhase()
    if (!readyEvent || readyPublished || !association || phase === 'cancelling' || phase === 'terminal') return
    readyPublished = true
    const { sessionId, provider } = association
    options.onLifecycle?.({ type: 'ready', sessionId, provider: readyEvent.provider || provider })
    pump()
  }

  function handleSubmitted(): void {
    if (!finishing || !association) return
    const finish = finishing
    awaitingPolish = !cancelling
    finishing = null
    timers.clear('finish')
    finish.resolve({ kind: 'submitted', sessionId: association.sessionId })
    options.onLifecycle?.({ type: 'submitted' })
  }

  function handleErrorEvent({ errorCode = null }: { errorCode?: number | null }): void {
    if (cancelling) return
    const error = new DictationServerError(errorCode)
    // Hearing nothing is a result only once the whole audio is there.
    if (errorCode !== DICTATION_EMPTY_RESULT_CODE || getPhase() !== 'awaitingSubmit') throw error
    const finish = finishing
    finishing = null
    end(error)
    finish?.resolve({ kind: 'empty' })
  }

  function handleEvent(event: PBDictationEventMessage): void {
    const { eventType, dictationSessionId } = event
    const knownId = association?.sessionId ?? readyEvent?.dictationSessionId ?? dictationSessionId
    if (eventType === 'ready') {
      if (!dictationSessionId) throw new Error('dictation ready event missing session id')
      if (dictationSessionId !== knownId) throw new Error('dictation ready session does not match start response')
      readyEvent = event
      publishReady()
    }
    if (dictationSessionId && dictationSessionId !== knownId) return
    if (eventType === 'submitted') handleSubmitted()
    if (eventType === 'error') handleErrorEvent(event)
  }

  function handleMessage({ messageId, requestId, data, error: code }: PBWebSocketMessage): void {
    const error = code ? new DictationServerError(code) : null
    switch (messageId) {
      case SENTENCE_POLISH_STATUS_MESSAGE_ID: {
        const signal = decodeSentencePolishStatus(data)
        if (signal) options.onSentencePolishStatus?.(signal)
        break
      }
      case DICTATION_MESSAGE_ID.DICTATION_START:
        if (requestId !== startRequestId) break
        if (error) throw error
        associate(data)
        break
      case DICTATION_MESSAGE_ID.DICTATION_AUDIO:
      case DICTATION_MESSAGE_ID.DICTATION_END:
      case DICTATION_MESSAGE_ID.DICTATION_CANCEL:
        if (cancelling && requestId === cancelRequestId) settleCancel(error)
        else if (!cancelling && error) throw error
        break
      case DICTATION_MESSAGE_ID.DICTATION_EVENT:
        if (data) handleEvent(decodeDictationEvent(data))
        break
    }
  }

  function handleClose(): void {
    if (awaitingPolish) end(new Error('dictation session closed'))
    else failTransport('dictation socket closed')
  }

  function open(language: string): void {
    const startMessage = {
      language,
      encoding: 'pcm_s16le',
      sampleRate: 16_000,
      polishLevel: options.polishLevel || undefined,
      inputDevice: options.inputDevice || undefined,
      isLanguageChosen: options.isLanguageChosen || undefined,
    }
    const frame = encodeDictationStart(startMessage, { clientId, requestId: startRequestId })
    socket = openDictationSocket({
      url: options.url,
      protocol: options.protocol,
      createSocket: options.createSocket,
      onOpen: () => orFail(() => socket?.send(frame), 'dictation start send failed'),
      onMessage: handleMessage,
      onClose: handleClose,
      onError: () => failTransport('dictation socket failed'),
      onFailure: (error) => fail(toError(error, 'dictation message decode failed')),
    })
  }

  return {
    start(language) {
      if (getPhase() !== 'idle') return Promise.reject(new Error('dictation session already started'))
      const start = createDeferred<DictationAssociation>()
      starting = start
      timers.set('start', START_TIMEOUT_MS, () =>
        failTransport(`dictation start timed out after ${START_TIMEOUT_MS}ms`),
      )
      orFail(() => open(language), 'dictation socket initialization failed')
      return start.promise
    },

    sendAudio(pcm) {
      if (getPhase() !== 'streaming') throw new Error('dictation session is not accepting audio')
      try {
        audio.cut(pcm).forEach(enqueue)
      } catch (error) {
        end(toError(error, 'dictation audio send failed'))
        throw error
      }
    },

    finish() {
      if (!association || terminal || awaitingPolish || finishing) {
        return Promise.reject(new Error('dictation session cannot finish'))
      }
      const finish = createDeferred<DictationFinish>()
      finishing = finish
      timers.set('drain', AUDIO_DRAIN_TIMEOUT_MS, () =>
        failTransport(`dictation audio drain timed out after ${AUDIO_DRAIN_TIMEOUT_MS}ms`),
      )
      const rest = audio.cutRest()
      orFail(() => (rest.length > 0 ? enqueue(rest) : pump()), 'dictation end send failed')
      return finish.promise
    },

    cancel() {
      if (cancelling) return cancelling.promise
      if (!association || terminal || awaitingPolish || !socket?.isOpen()) {
        end(new Error('dictation cancelled'))
        return Promise.resolve()
      }
      const cancel = createDeferred()
      cancelling = cancel
      timers.clearAll()
      audio.clear()
      timers.set('cancel', CANCEL_TIMEOUT_MS, () =>
        settleCancel(new Error(`dictation cancel timed out after ${CANCEL_TIMEOUT_MS}ms`)),
      )
      const { sessionId: dictationSessionId } = association
      const frame = encodeDictationCancel({ dictationSessionId }, { clientId, requestId: cancelRequestId })
      try {
        socket.send(frame)
      } catch (error) {
        settleCancel(toError(error, 'dictation cancel send failed'))
      }
      return cancel.promise
    },

    close: () => end(new Error('dictation session closed')),
  }
}

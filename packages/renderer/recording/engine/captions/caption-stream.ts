import { createDeferred } from '#shared/async/deferred'
import {
  CAPTION_MESSAGE_ID,
  captionAudioMessage,
  captionOpenMessage,
  captionOpenResponse,
  captionPauseMessage,
  captionSegmentMessage,
  captionTranslateMessage,
  captionUnavailableMessage,
  type PBCaptionSegment,
} from '#shared/backend-api/caption-messages'
import { type BackendSocket, decodeEnvelope, encodeEnvelope } from '#shared/backend-api/socket'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { CAPTION_REPLY_TIMEOUT_MS, CAPTION_UNSENT_LIMIT_BYTES } from '../limits'

export interface CaptionStreamParameters {
  readonly streamId: string
  readonly generation: number
  readonly startSample: number
  readonly channels: number
  readonly language: string | null
  readonly translateTo: string | null
}

export type CaptionStreamEvent =
  | { readonly kind: 'ready'; readonly capTranslate: boolean }
  | { readonly kind: 'segment'; readonly segment: PBCaptionSegment }
  /** The stream's last event. */
  | { readonly kind: 'unavailable'; readonly reason: string }

export interface CaptionStream {
  send(audio: { readonly startSample: number; readonly data: Uint8Array }): 'sent' | 'backpressure' | 'closed'
  /** Returns false when the stream is not open. A refusal that follows ends the stream. */
  setTranslate(language: string | null): boolean
  /** Resolves when the last captions have arrived, or the stream has ended in any other way. */
  pause(): Promise<void>
  /** No event follows. */
  close(): void
}

const SOCKET_OPEN = 1
const REFUSAL_REASONS: Readonly<Record<number, string>> = { 10002: 'auth', 114: 'no-credits' }

function readFrame(frame: ArrayBuffer): CaptionStreamEvent | { readonly kind: 'paused' } | null {
  try {
    const { messageId, error, data = new Uint8Array() } = decodeEnvelope(new Uint8Array(frame))
    if (error) return { kind: 'unavailable', reason: REFUSAL_REASONS[error] ?? 'busy' }
    switch (messageId) {
      case CAPTION_MESSAGE_ID.open:
        return { kind: 'ready', ...captionOpenResponse.decode(data) }
      case CAPTION_MESSAGE_ID.segment:
        return { kind: 'segment', segment: captionSegmentMessage.decode(data) }
      case CAPTION_MESSAGE_ID.pause:
        return { kind: 'paused' }
      case CAPTION_MESSAGE_ID.unavailable:
        return { kind: 'unavailable', reason: captionUnavailableMessage.decode(data).reason }
      default:
        return null
    }
  } catch {
    return { kind: 'unavailable', reason: 'protocol' }
  }
}

/** Runs one caption stream on a socket that is still connecting. */
export function openCaptionStream(
  socket: BackendSocket,
  parameters: CaptionStreamParameters,
  emit: (event: CaptionStreamEvent) => void,
): CaptionStream {
  const { streamId, language, translateTo } = parameters
  const ended = createDeferred<void>()
  let isEnded = false
  let deadline = setTimeout(fail, CAPTION_REPLY_TIMEOUT_MS, 'timeout')
  const isOpen = () => !isEnded && socket.readyState === SOCKET_OPEN

  function close(): void {
    isEnded = true
    clearTimeout(deadline)
    socket.close()
    ended.resolve()
  }

  function fail(reason: string): void {
    if (isEnded) return
    close()
    emit({ kind: 'unavailable', reason })
  }

  function request(messageId: number, data: Uint8Array): boolean {
    if (isOpen()) socket.send(encodeEnvelope({ messageId, data, requestId: crypto.randomUUID() }))
    return isOpen()
  }

  function receive(frame: ArrayBuffer): void {
    const event = readFrame(frame)
    if (event?.kind === 'ready') clearTimeout(deadline)
    if (event?.kind === 'unavailable') fail(event.reason)
    else if (event?.kind === 'paused') close()
    else if (event) emit(event)
  }

  socket.binaryType = 'arraybuffer'
  socket.addEventListener('close', () => fail('closed'))
  socket.addEventListener('open', () => {
    const format = { sampleRate: PCM_SAMPLE_RATE, encoding: 'pcm_s16le' }
    const languages = { language: language ?? 'auto', translateTo: translateTo ?? undefined }
    request(CAPTION_MESSAGE_ID.open, captionOpenMessage.encode({ ...parameters, ...format, ...languages }))
  })
  socket.addEventListener('message', ({ data }) => {
    if (!isEnded && data instanceof ArrayBuffer) receive(data)
  })

  return {
    close,
    send({ startSample, data: audioData }) {
      if (!isOpen()) return 'closed'
      if (socket.bufferedAmount > CAPTION_UNSENT_LIMIT_BYTES) return 'backpressure'
      const data = captionAudioMessage.encode({ streamId, startSample, audioData })
      socket.send(encodeEnvelope({ messageId: CAPTION_MESSAGE_ID.audio, data }))
      return 'sent'
    },
    setTranslate: (target) =>
      request(
        CAPTION_MESSAGE_ID.translate,
        captionTranslateMessage.encode({ streamId, translateTo: target ?? undefined }),
      ),
    pause() {
      clearTimeout(deadline)
      deadline = setTimeout(close, CAPTION_REPLY_TIMEOUT_MS)
      if (!request(CAPTION_MESSAGE_ID.pause, captionPauseMessage.encode({ streamId }))) close()
      return ended.promise
    },
  }
}

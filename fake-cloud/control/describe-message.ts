import {
  CAPTION_MESSAGE_ID,
  captionAudioMessage,
  captionOpenMessage,
  captionTranslateMessage,
} from '#shared/backend-api/caption-messages'
import {
  DICTATION_MESSAGE_ID,
  dictationAudioMessage,
  dictationCancelMessage,
  dictationEndMessage,
  dictationStartMessage,
} from '#shared/backend-api/dictation-messages'
import type { PBWebSocketMessage } from '#shared/backend-api/socket'

const READERS: Record<number, { decode(data: Uint8Array): object }> = {
  [CAPTION_MESSAGE_ID.open]: captionOpenMessage,
  [CAPTION_MESSAGE_ID.audio]: captionAudioMessage,
  [CAPTION_MESSAGE_ID.translate]: captionTranslateMessage,
  [DICTATION_MESSAGE_ID.DICTATION_START]: dictationStartMessage,
  [DICTATION_MESSAGE_ID.DICTATION_AUDIO]: dictationAudioMessage,
  [DICTATION_MESSAGE_ID.DICTATION_END]: dictationEndMessage,
  [DICTATION_MESSAGE_ID.DICTATION_CANCEL]: dictationCancelMessage,
}

/** A message for the log, with the length instead of its audio. */
export function describeMessage({ messageId, clientId, requestId, data }: PBWebSocketMessage): object {
  try {
    const fields = READERS[messageId]?.decode(data ?? new Uint8Array()) ?? {}
    const readable = Object.entries(fields).map(([name, value]) => [
      name,
      value instanceof Uint8Array ? value.length : value,
    ])
    return { clientId, requestId, ...Object.fromEntries(readable) }
  } catch {
    return { clientId, requestId, damaged: data?.length }
  }
}

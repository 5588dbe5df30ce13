/*
 * Describes the socket messages of a dictation and converts between their bytes and plain records.
 * An outgoing record goes through an encoder made by `encoderOf`, which packs it as protobuf and
 * wraps it in an envelope under its message id. The start response supplies the
 * `dictationSessionId` that audio, end and cancel messages must carry. Polish results take a
 * separate, tolerant path that yields either a checked signal or null.
 */
import { API_CODE } from './codes'
import { defineProtobufMessage, optional, type ProtobufMessage, type RecordOf, required } from './protobuf'
import { encodeEnvelope } from './socket'

export const SENTENCE_POLISH_STATUS_MESSAGE_ID = 14

export const DICTATION_MESSAGE_ID = {
  DICTATION_START: 280,
  DICTATION_AUDIO: 281,
  DICTATION_END: 282,
  DICTATION_CANCEL: 283,
  DICTATION_EVENT: 284,
} as const

// For code that reads the replies to a dictation.
export const DICTATION_DURATION_LIMIT_ERROR_CODE = API_CODE.dictationDurationLimit
export const DICTATION_EMPTY_RESULT_CODE = API_CODE.nothingRecognised

/**
 * Protobuf identifies a field by its number, so a field may be renamed here, but changing a number
 * or type breaks peers that keep the old one.
 */
export const dictationStartMessage = defineProtobufMessage('PBDictationStartMessage', {
  language: required(1, 'string'),
  encoding: required(2, 'string'),
  sampleRate: required(3, 'int32'),
  polishLevel: optional(4, 'string'),
  inputDevice: optional(5, 'string'),
  /** Whether somebody has chosen the language. Otherwise it is the application's. */
  isLanguageChosen: optional(6, 'bool'),
})

export const dictationStartResponse = defineProtobufMessage('PBDictationStartResponse', {
  dictationSessionId: required(1, 'string'),
  provider: required(2, 'string'),
  maxDurationSeconds: optional(3, 'int64'),
})

export const dictationAudioMessage = defineProtobufMessage('PBDictationAudioMessage', {
  dictationSessionId: required(1, 'string'),
  seq: required(2, 'int64'),
  audioData: required(3, 'bytes'),
})

export const dictationEndMessage = defineProtobufMessage('PBDictationEndMessage', {
  dictationSessionId: required(1, 'string'),
})

export const dictationCancelMessage = defineProtobufMessage('PBDictationCancelMessage', {
  dictationSessionId: required(1, 'string'),
})

export const dictationEventMessage = defineProtobufMessage('PBDictationEventMessage', {
  /** "ready", "submitted" or "error"; clients ignore any other. */
  eventType: required(1, 'string'),
  dictationSessionId: required(2, 'string'),
  provider: optional(3, 'string'),
  errorCode: optional(4, 'int32'),
  errorMessage: optional(5, 'string'),
})

/**
 * With every field optional, `readPolishSignal` has to check each one before using it.
 */
export const sentencePolishStatusMessage = defineProtobufMessage('PBSentencePolishStatusMessage', {
  sessionId: optional(1, 'string'),
  status: optional(2, 'int32'),
  polishedText: optional(3, 'string'),
})

/** For clients that read the answer to a start. */
export type PBDictationStartResponse = RecordOf<typeof dictationStartResponse>
export type PBDictationEventMessage = RecordOf<typeof dictationEventMessage>

interface DictationMessageMeta {
  readonly clientId?: string | undefined
  readonly requestId?: string | undefined
}

/**
 * `encoderOf` is hoisted and can be called above its declaration, but the message constants passed
 * to it must already be initialised.
 */
export const encodeDictationStart = encoderOf(DICTATION_MESSAGE_ID.DICTATION_START, dictationStartMessage)
export const encodeDictationAudio = encoderOf(DICTATION_MESSAGE_ID.DICTATION_AUDIO, dictationAudioMessage)
export const encodeDictationEnd = encoderOf(DICTATION_MESSAGE_ID.DICTATION_END, dictationEndMessage)
export const encodeDictationCancel = encoderOf(DICTATION_MESSAGE_ID.DICTATION_CANCEL, dictationCancelMessage)
/**
 * The method is detached from its message object here, so `decode` must not rely on `this`.
 */
export const decodeDictationStartResponse = dictationStartResponse.decode
export const decodeDictationEvent = dictationEventMessage.decode

function encoderOf<Fields extends Parameters<typeof defineProtobufMessage>[1]>(
  messageId: number,
  message: ProtobufMessage<Fields>,
) {
  // The ids belong to the envelope, not the protobuf payload; without a second argument both are
  // undefined.
  return (record: RecordOf<ProtobufMessage<Fields>>, { clientId, requestId }: DictationMessageMeta = {}) =>
    encodeEnvelope({ messageId, data: message.encode(record), clientId, requestId })
}

export const POLISH_STATUS = { complete: 3, failed: -1 } as const

/** The polished text of a dictation, or its failure, pushed without being asked for. */
export interface SentencePolishSignal {
  readonly sessionId: string
  readonly status: (typeof POLISH_STATUS)[keyof typeof POLISH_STATUS]
  readonly polishedText?: string
}

/** Null for a push that says nothing decisive; a damaged one must not end the dictation either. */
export function decodeSentencePolishStatus(data: Uint8Array | undefined): SentencePolishSignal | null {
  if (data === undefined) return null
  try {
    return readPolishSignal(sentencePolishStatusMessage.decode(data))
  } catch {
    return null
  }
}

function readPolishSignal(message: RecordOf<typeof sentencePolishStatusMessage>): SentencePolishSignal | null {
  const { status, polishedText } = message
  // An id of only spaces trims to an empty text and is rejected like a missing one.
  const sessionId = message.sessionId?.trim()
  if (!sessionId) return null
  // A failure carries no text, even if the push contained some.
  if (status === POLISH_STATUS.failed) return { sessionId, status }
  if (status !== POLISH_STATUS.complete) return null
  // The key is left out when there is no text, while an empty text is kept: id " a1 ", status 3
  // and text "" give `{ sessionId: 'a1', status: 3, polishedText: '' }`.
  return { sessionId, status, ...(polishedText !== undefined && { polishedText }) }
}

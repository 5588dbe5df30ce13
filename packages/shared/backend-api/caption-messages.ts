import { defineProtobufMessage, optional, type RecordOf, required } from './protobuf'

/** Each caption stream has a socket of its own. */
export const CAPTION_MESSAGE_ID = {
  open: 320,
  audio: 321,
  pause: 322,
  translate: 323,
  segment: 324,
  unavailable: 325,
} as const

export const captionOpenMessage = defineProtobufMessage('PBCaptionOpenMessage', {
  streamId: required(1, 'string'),
  generation: required(2, 'int32'),
  startSample: required(3, 'int64'),
  channels: required(4, 'int32'),
  sampleRate: required(5, 'int32'),
  encoding: required(6, 'string'),
  language: required(7, 'string'),
  translateTo: optional(8, 'string'),
})

export const captionOpenResponse = defineProtobufMessage('PBCaptionOpenResponse', {
  capTranslate: required(1, 'bool'),
})

export const captionAudioMessage = defineProtobufMessage('PBCaptionAudioMessage', {
  streamId: required(1, 'string'),
  startSample: required(2, 'int64'),
  audioData: required(3, 'bytes'),
})

/** The reply comes once all audio is recognised. The backend then closes the socket. */
export const captionPauseMessage = defineProtobufMessage('PBCaptionPauseMessage', {
  streamId: required(1, 'string'),
})

export const captionTranslateMessage = defineProtobufMessage('PBCaptionTranslateMessage', {
  streamId: required(1, 'string'),
  translateTo: optional(2, 'string'),
})

export const captionSegmentMessage = defineProtobufMessage('PBCaptionSegmentMessage', {
  streamId: required(1, 'string'),
  segmentId: required(2, 'string'),
  revision: required(3, 'int32'),
  /** "partial" or "final". */
  state: required(4, 'string'),
  text: required(5, 'string'),
  startMs: required(6, 'int64'),
  endMs: optional(7, 'int64'),
  /** "connection" when the times do not count from the start of the recording. */
  timeBase: optional(8, 'string'),
  detectedLanguage: optional(9, 'string'),
  speakerId: optional(10, 'string'),
  translateText: optional(11, 'string'),
  translateLang: optional(12, 'string'),
})

export const captionUnavailableMessage = defineProtobufMessage('PBCaptionUnavailableMessage', {
  streamId: required(1, 'string'),
  /** "busy", "stream-ended", "auth", "no-credits" or "unsupported-language". */
  reason: required(2, 'string'),
})

export type PBCaptionSegment = RecordOf<typeof captionSegmentMessage>

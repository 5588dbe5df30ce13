import * as texts from '#renderer/messages/recording'
import type { RecordingFailureCode } from '../engine/recording-failure'

const FAILURE_TEXTS: Readonly<Record<RecordingFailureCode, () => string>> = {
  'mic-permission-denied': texts.recordingMicDenied,
  'mic-device-lost': texts.recordingMicLost,
  'system-audio-unavailable': texts.recordingSystemUnavailable,
  'system-audio-permission-denied': texts.recordingSystemDenied,
  'capture-failed': texts.recordingCaptureFailed,
  'storage-unavailable': texts.recordingStorageUnavailable,
  'storage-full': texts.recordingStorageFull,
  'persist-failed': texts.recordingPersistFailed,
}

export const describeRecordingFailure = (code: RecordingFailureCode): string => FAILURE_TEXTS[code]()

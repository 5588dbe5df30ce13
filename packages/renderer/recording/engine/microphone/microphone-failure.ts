import { errorMessageOf, errorNameOf, type RecordingFailure, type RecordingFailureCode } from '../recording-failure'

const CODES_BY_NAME: Readonly<Record<string, RecordingFailureCode>> = {
  NotAllowedError: 'mic-permission-denied',
  SecurityError: 'mic-permission-denied',
  NotFoundError: 'mic-device-lost',
  OverconstrainedError: 'mic-device-lost',
}

export function classifyMicrophoneFailure(error: unknown): RecordingFailure {
  const name = errorNameOf(error, '')
  const code = CODES_BY_NAME[name] ?? 'capture-failed'
  const message = name === '' ? String(error) : `${name}: ${errorMessageOf(error)}`
  return { code, origin: 'capture:microphone', retryable: code !== 'mic-permission-denied', message }
}

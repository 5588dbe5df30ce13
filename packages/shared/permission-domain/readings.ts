/**
 * What is known of a permission. "not-determined" also stands for an answer that cannot be confirmed yet, "unreadable"
 * for no trustworthy answer, "unsupported" for a permission that does not exist here and is not shown.
 */
export const PERMISSION_READING_VALUES = [
  'granted',
  'denied',
  'restricted',
  'not-determined',
  'unreadable',
  'unsupported',
] as const

export type PermissionReading = (typeof PERMISSION_READING_VALUES)[number]

const SYSTEM_ANSWERS: readonly string[] = ['granted', 'denied', 'restricted', 'not-determined']

function readingFromSystemAnswer(answer: string): PermissionReading {
  return SYSTEM_ANSWERS.includes(answer) ? (answer as PermissionReading) : 'unreadable'
}

/** Reads the host's status of the microphone or the camera. */
export const readingFromMediaAccessStatus = readingFromSystemAnswer

/** Reads a value of the native permission helper. */
export const readingFromHelperValue = readingFromSystemAnswer

/** The query of the accessibility trust cannot tell a refusal from a question never asked. */
export function readingFromAxTrusted(isTrusted: boolean): PermissionReading {
  return isTrusted ? 'granted' : 'not-determined'
}

export function isRefusal(reading: PermissionReading): boolean {
  return reading === 'denied' || reading === 'restricted'
}

/** The business codes that the backend answers in an envelope, a socket message or an event stream. */
export const API_CODE = {
  polishAudioTooLong: 2,
  notFound: 3,
  tooManyRequests: 6,
  tooLarge: 12,
  audioTooLong: 14,
  reserved: 32,
  signInExpired: 103,
  accountMissing: 104,
  accountSuspended: 106,
  accountBanned: 107,
  noCredits: 114,
  silent: 10001,
  unauthorized: 10002,
  captchaRequired: 10110,
  captchaWrong: 10111,
  signInCodeWrong: 10112,
  noteNotFound: 10308,
  topicRefused: 10310,
  audioProcessing: 10501,
  eventGone: 10803,
  eventVersionConflict: 10804,
  eventReminderPending: 10805,
  dictationNeedsSignIn: 11402,
  audioFormatUnsupported: 11403,
  dictationDurationLimit: 11411,
  memoNotReady: 11801,
  externalWriteAccepted: 12014,
  externalWriteBlocked: 12017,
  credentialsRefused: 12101,
  storageFull: 12302,
  nothingRecognised: 12401,
} as const

/** Refusals that pass by themselves, or once the user has signed in again. What was refused is then sent again. */
export const PASSING_CODES: readonly number[] = [
  API_CODE.tooManyRequests,
  API_CODE.signInExpired,
  API_CODE.unauthorized,
]

const REASONS = new Map<number, string>(Object.entries(API_CODE).map(([reason, code]) => [code, reason]))

/** How a failed call is reported: known states of the product leave a trace only, unknown codes are faults. */
export function businessCodeDisposition(code: number): {
  disposition: 'silent' | 'breadcrumb' | 'report'
  reason: string
} {
  const reason = REASONS.get(code)
  if (reason === undefined) return { disposition: 'report', reason: 'unknown' }
  return { disposition: code === API_CODE.silent ? 'silent' : 'breadcrumb', reason }
}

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
  /** Another device has changed the text since. Nothing was written. */
  textChanged: 10311,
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
  /** This server cannot do that, and trying again does not help: such as connecting a calendar to a local server. */
  notOffered: 12501,
  /** No language model is set up. */
  modelMissing: 12502,
  /** The language model did not answer, or refused. */
  modelFailed: 12503,
  /** Nothing here recognises speech at the moment. The sound is worth keeping. */
  recogniserMissing: 12504,
  /** The disk that holds the server's data is full, or read-only. Nothing was changed. */
  diskFull: 12505,
  /** The language model's server does not answer. */
  modelUnreachable: 12507,
  /** The server has no language model of that name. */
  modelUnknown: 12508,
  modelKeyRefused: 12509,
  /** The account with the language model's maker allows no more for now. */
  modelLimitReached: 12510,
  /** The answer ended too early. What had arrived is kept. */
  modelBrokeOff: 12511,
  /** No language model answers at the address that was set up. */
  modelAddressWrong: 12512,
  /** The text does not fit into what the language model reads at once. */
  modelTooLong: 12513,
  /** The chat is answering another question. */
  sessionLocked: 12514,
  /** A task would never run, since its time has passed. */
  timePassed: 12515,
} as const

/**
 * Refusals that pass by themselves, or once the user has signed in again or made room. What was refused is then sent
 * again.
 */
export const PASSING_CODES: readonly number[] = [
  API_CODE.tooManyRequests,
  API_CODE.signInExpired,
  API_CODE.unauthorized,
  API_CODE.diskFull,
]

/** The language model gave no whole answer. Whoever set it up can mend most of these. */
export const LANGUAGE_MODEL_CODES: readonly number[] = [
  API_CODE.modelMissing,
  API_CODE.modelFailed,
  API_CODE.modelUnreachable,
  API_CODE.modelUnknown,
  API_CODE.modelKeyRefused,
  API_CODE.modelLimitReached,
  API_CODE.modelBrokeOff,
  API_CODE.modelAddressWrong,
  API_CODE.modelTooLong,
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

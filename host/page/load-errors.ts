/**
 * Turns the name of a network error into an `Error` that carries the name, its number and the URL
 * that failed to load.
 */
const CODES: Record<string, number> = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_TIMED_OUT: -7,
  ERR_BLOCKED_BY_CLIENT: -20,
  ERR_CONNECTION_CLOSED: -100,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_CONNECTION_FAILED: -104,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_ADDRESS_UNREACHABLE: -109,
  ERR_CONNECTION_TIMED_OUT: -118,
  ERR_INVALID_URL: -300,
  ERR_UNKNOWN_URL_SCHEME: -302,
  ERR_EMPTY_RESPONSE: -324,
}

/** A failed page load, with the network stack's error name and number. */
export class LoadError extends Error {
  readonly errno: number

  constructor(
    readonly code: string,
    readonly url: string,
  ) {
    // A name that the table lacks gets the number of `ERR_FAILED`, while `code` and the message
    // keep the name as given.
    const errno = CODES[code] ?? -2
    super(`${code} (${errno}) loading '${url}'`)
    this.errno = errno
  }
}

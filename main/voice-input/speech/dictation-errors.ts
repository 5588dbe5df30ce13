/** The backend refused or ended the dictation; `code` is its business code. */
export class DictationServerError extends Error {
  override readonly name = 'DictationServerError'

  constructor(readonly code: number | null) {
    super(`Dictation server error ${code ?? 'unknown'}`)
  }
}

/** The connection to the backend failed, before the socket was open ("connect") or afterwards. */
export class DictationTransportError extends Error {
  override readonly name = 'DictationTransportError'

  constructor(
    message: string,
    readonly stage: 'connect' | 'session' = 'session',
  ) {
    super(message)
  }
}

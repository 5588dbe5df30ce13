/** Why a request was not fulfilled, in a form that a page may act on. */
export interface IpcError {
  readonly code: string
  readonly message: string
  readonly retryable: boolean
}

/** What the core answers to a request. */
export type IpcReply<Data> =
  { readonly success: true; readonly data: Data } | { readonly success: false; readonly error: IpcError }

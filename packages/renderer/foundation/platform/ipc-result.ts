import type { IpcError, IpcReply } from '#shared/ipc/reply'

/** A request that the core refused or could not fulfil. */
export class IpcRequestError extends Error {
  override readonly name = 'IpcRequestError'
  readonly code: string
  readonly retryable: boolean

  constructor({ code, message, retryable }: IpcError) {
    super(message)
    this.code = code
    this.retryable = retryable
  }
}

export function unwrapIpcResult<Data>(reply: IpcReply<Data>): Data {
  if (reply.success) return reply.data
  throw new IpcRequestError(reply.error)
}

export function unwrapIpcResultOr<Data>(reply: IpcReply<Data>, fallback: Data): Data {
  return reply.success ? reply.data : fallback
}

/** True when the user or another window kept the core from going on; nothing changed and nothing is to be shown. */
export function isCancelledOperation(error: unknown): boolean {
  return error instanceof IpcRequestError && error.code === 'OPERATION_CANCELLED'
}

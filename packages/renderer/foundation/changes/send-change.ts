import { classifyRequestError, isAbortError, isTimeoutError } from '../errors/classify-request-error'
import { ApiSchemaError, getBusinessCode } from '../http/request-errors'

// The backend may still be at work when a connection breaks or a request is given up.
const LOOKS_AFTER_TIMEOUT_MS = [0, 4000, 4000, 4000]
const LOOKS_AFTER_BREAK_MS = [0, 2000]
const LOOKS_AFTER_ANSWER_MS = [0]

export interface Change<Reply> {
  send(): Promise<Reply>
  /** Reads the backend's state afresh. Undefined while the change is not in it. */
  find(): Promise<Reply | undefined>
  /**
   * The refusals of a change that was made already. A browser sends a request again by itself when a connection breaks,
   * so the page can see the second answer only.
   */
  readonly repeatCodes?: readonly number[]
}

/** Sends a change. When its answer is lost, the backend's state tells whether it was made. */
export async function sendChange<Reply>({ send, find, repeatCodes = [] }: Change<Reply>): Promise<Reply> {
  try {
    return await send()
  } catch (error) {
    const isRepeat = repeatCodes.includes(getBusinessCode(error) ?? Number.NaN)
    if (!isRepeat && !isAnswerLost(error)) throw error
    const found = await look(find, isRepeat ? LOOKS_AFTER_ANSWER_MS : looksAfter(error))
    if (found === undefined) throw error
    return found
  }
}

/** No answer came, or none that says whether the change was made. */
export function isAnswerLost(error: unknown): boolean {
  if (isAbortError(error)) return false
  const { type } = classifyRequestError(error)
  return type === 'network' || type === 'server' || error instanceof ApiSchemaError
}

function looksAfter(error: unknown): readonly number[] {
  if (isTimeoutError(error)) return LOOKS_AFTER_TIMEOUT_MS
  return classifyRequestError(error).type === 'network' ? LOOKS_AFTER_BREAK_MS : LOOKS_AFTER_ANSWER_MS
}

async function look<Reply>(
  find: () => Promise<Reply | undefined>,
  delaysMs: readonly number[],
): Promise<Reply | undefined> {
  for (const delayMs of delaysMs) {
    if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs))
    // What cannot be read now may be readable at the next look.
    const found = await find().catch(() => undefined)
    if (found !== undefined) return found
  }
  return undefined
}

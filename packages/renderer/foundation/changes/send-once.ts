import { hashKey } from '@tanstack/react-query'
import { API_CODE } from '#shared/backend-api/codes'
import { classifyRequestError } from '../errors/classify-request-error'
import { getBusinessCode, MaybeSavedError } from '../http/request-errors'
import { getPageQueryClient } from '../page-query-client'
import { createRandomId } from '../platform/client-id'
import { currentAccessToken } from '../session/session'
import { doesServiceTake, isServiceTaking } from '../system-config'

/** From try to try so much longer, up to `MAX_PAUSE_MS`. */
const PAUSE_MS = 2000
const MAX_PAUSE_MS = 10_000
/** While somebody waits for the answer. */
const MAX_TRIES = 3

interface Tries {
  /** Without a limit, the change is kept on disk until it is answered. */
  readonly tries?: number
  onLost?(): void
}

export interface Sending extends Tries {
  /** By which the service knows the change again. */
  readonly key: string
  /** It may have been sent before, also by an earlier session. */
  readonly isRepeated?: boolean
}

/** Sends a change again while no answer comes. */
export async function untilAnswered<Reply>(
  token: string,
  { tries = Number.POSITIVE_INFINITY, onLost }: Tries,
  send: () => Promise<Reply>,
): Promise<Reply> {
  for (let count = 1; ; count += 1) {
    try {
      return await send()
    } catch (error) {
      if (count >= tries || isRefusal(error)) throw error
    }
    onLost?.()
    await new Promise((resolve) => setTimeout(resolve, Math.min(count * PAUSE_MS, MAX_PAUSE_MS)))
    // The account's next session sends it.
    if (currentAccessToken() !== token) await new Promise(() => {})
  }
}

/** For an edit, which may arrive twice. Its key keeps the second time from undoing what another device has changed. */
export function sendEdit<Reply>(send: (key: string | undefined) => Promise<Reply>): Promise<Reply> {
  const token = currentAccessToken()
  const key = doesServiceTake(getPageQueryClient(), token, 'change_keys') ? createRandomId() : undefined
  return untilAnswered(token, { tries: MAX_TRIES }, () => send(key))
}

/** What is gone already was deleted by an earlier request, or elsewhere. */
export async function sendDeletion(send: () => Promise<unknown>): Promise<void> {
  try {
    await sendEdit(send)
  } catch (error) {
    if (getBusinessCode(error) !== API_CODE.notFound) throw error
  }
}

/** `untilAnswered` for a change that the service makes once for its key. Where it takes none, nothing is sent twice. */
export function sendOnce<Reply>(
  token: string,
  { key, isRepeated = false, ...tries }: Sending,
  send: (key: string | undefined) => Promise<Reply>,
): Promise<Reply> {
  let isSent = isRepeated
  return untilAnswered(token, tries, async () => {
    const isTaken = await isServiceTaking(getPageQueryClient(), token, 'change_keys')
    if (!isTaken && isSent) throw new MaybeSavedError('It may have been saved before')
    isSent = true
    try {
      return await send(isTaken ? key : undefined)
    } catch (error) {
      throw isTaken || isRefusal(error) ? error : new MaybeSavedError('No answer came', { cause: error })
    }
  })
}

/** What a form has sent without an answer. */
export interface Sent<Input> {
  readonly input: Input
  readonly key: string
}

export interface SentSlot<Input> {
  current: Sent<Input> | undefined
}

interface Creation<Input, Made> {
  readonly token: string
  readonly input: Input
  readonly slot: SentSlot<Input>
  create(input: Input, key: string | undefined): Promise<Made>
  edit(made: Made, sent: Input): Promise<Made>
}

/** Creates what a form describes. Newer words than those that had no answer are an edit of what these have made. */
export async function createOnce<Input, Made>({
  token,
  input,
  slot,
  create,
  edit,
}: Creation<Input, Made>): Promise<Made> {
  async function send(sent: Sent<Input>, isRepeated: boolean): Promise<Made> {
    try {
      return await sendOnce(token, { key: sent.key, isRepeated, tries: MAX_TRIES }, (key) => create(sent.input, key))
    } catch (error) {
      if (isRefusal(error)) slot.current = undefined
      throw error
    }
  }

  const earlier = slot.current
  if (earlier !== undefined) {
    const made = await send(earlier, true).catch((error: unknown) => {
      if (!isRefusal(error) || error instanceof MaybeSavedError) throw error
    })
    if (made !== undefined) return hashKey([earlier.input]) === hashKey([input]) ? made : edit(made, earlier.input)
  }
  const sent = { input, key: createRandomId() }
  slot.current = sent
  return send(sent, false)
}

/** A service that answers with a fault of its own has made nothing. One that stands before it cannot know. */
function isRefusal(error: unknown): boolean {
  const { type, statusCode = 0 } = classifyRequestError(error)
  return type !== 'network' && statusCode !== 401 && statusCode <= 500
}

import { z } from 'zod'
import { createSseParser } from '#shared/backend-api/sse-parser'
import { ModelFailure, type ModelProblem } from './model-failure'
import { createThinkingSplitter, type ModelPiece } from './thinking-splitter'

export interface ModelMessage {
  readonly role: 'system' | 'user' | 'assistant'
  readonly content: string
}

export interface ModelServer {
  /** Up to `/v1`. */
  readonly url: string
  readonly model: string
  readonly key?: string | undefined
}

interface CompletionRequest {
  readonly server: ModelServer
  readonly messages: readonly ModelMessage[]
  readonly signal: AbortSignal
}

const text = z.string().nullish()
const chunkSchema = z.looseObject({
  choices: z
    .array(
      z.looseObject({
        delta: z.looseObject({ content: text, reasoning: text, reasoning_content: text }).nullish(),
        finish_reason: text,
      }),
    )
    .nullish(),
  error: z.unknown().optional(),
})

const PROBLEMS: Readonly<Record<number, ModelProblem>> = {
  401: 'key refused',
  402: 'limit reached',
  403: 'key refused',
  404: 'unknown',
  413: 'too long',
  429: 'limit reached',
}
const TOO_LONG = /context|too long|too large|maximum.{0,20}token/i

/**
 * Asks for an answer over the chat-completions protocol, which most model servers speak, and passes it on as it arrives.
 * Ends only when the whole answer is there.
 */
export async function* streamCompletion({ server, messages, signal }: CompletionRequest): AsyncGenerator<ModelPiece> {
  const response = await requestModel(server, '/chat/completions', {
    method: 'POST',
    body: JSON.stringify({ model: server.model, messages, stream: true }),
    signal,
  })
  const thinking = createThinkingSplitter()
  const pieces: ModelPiece[] = []
  let finish: string | null = null

  function read(data: string): void {
    if (data === '[DONE]') return
    const { error, choices } = parseChunk(data)
    if (error != null) throw new ModelFailure(TOO_LONG.test(JSON.stringify(error)) ? 'too long' : 'broken off')
    const { delta, finish_reason } = choices?.[0] ?? {}
    const thought = delta?.reasoning || delta?.reasoning_content
    if (thought) pieces.push({ kind: 'thinking', text: thought })
    if (delta?.content) pieces.push(...thinking.split(delta.content))
    finish = finish_reason || finish
  }

  const parser = createSseParser({ onEvent: ({ data }) => read(data) })
  const decoder = new TextDecoder()
  try {
    for await (const bytes of response.body ?? []) {
      parser.feed(decoder.decode(bytes, { stream: true }))
      yield* pieces.splice(0)
    }
  } catch (error) {
    // What came with the last bytes still counts.
    yield* pieces.splice(0)
    if (error instanceof ModelFailure) throw error
    signal.throwIfAborted()
    throw new ModelFailure('broken off')
  }
  // Some servers end the last event without an empty line.
  parser.feed('\n\n')
  yield* pieces.splice(0)
  yield* thinking.end()
  // Without a reason it was cut off: by the server's end, or for another request.
  if (finish === null || finish === 'length') throw new ModelFailure('broken off')
}

function parseChunk(data: string): z.infer<typeof chunkSchema> {
  try {
    return chunkSchema.parse(JSON.parse(data))
  } catch {
    throw new ModelFailure('broken off')
  }
}

/** Redirects are refused: they could lead the user's words elsewhere. */
export async function requestModel(
  { url, key }: Pick<ModelServer, 'url' | 'key'>,
  path: string,
  init: RequestInit,
): Promise<Response> {
  const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) }
  let response: Response
  try {
    response = await fetch(url + path, { ...init, headers, redirect: 'error' })
  } catch {
    init.signal?.throwIfAborted()
    throw new ModelFailure('unreachable')
  }
  if (response.ok) return response
  const body = await response.text().catch(() => '')
  const isTooLong = response.status === 400 && TOO_LONG.test(body)
  throw new ModelFailure(isTooLong ? 'too long' : (PROBLEMS[response.status] ?? 'failed'), response.status)
}

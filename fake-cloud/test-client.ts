import { WebSocket } from 'ws'
import type { ControlCommand } from '#shared/backend-api/control'
import {
  DICTATION_MESSAGE_ID,
  decodeDictationEvent,
  decodeDictationStartResponse,
  decodeSentencePolishStatus,
  encodeDictationAudio,
  encodeDictationEnd,
  encodeDictationStart,
  SENTENCE_POLISH_STATUS_MESSAGE_ID,
} from '#shared/backend-api/dictation-messages'
import { decodeEnvelope, type PBWebSocketMessage } from '#shared/backend-api/socket'
import { buildAccessTokenProtocol, buildSocketUrl } from '#shared/backend-api/socket-url'

const FRAME_BYTES = 6400

export type TestClient = ReturnType<typeof createTestClient>

/** Speaks to a running backend as the application does, for one account. */
export function createTestClient(url: string, account: string) {
  const api = `${url}/tessaloom/api`
  const headers = { 'x-access-token': `dev-${account}` }

  async function control(...commands: ControlCommand[]): Promise<unknown> {
    const body = JSON.stringify(commands.map((command) => ({ account, ...command })))
    const answer = await fetch(`${url}/control`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body,
    })
    const { ok, result, error } = (await answer.json()) as { ok: boolean; result: unknown; error?: string }
    if (!ok) throw new Error(error)
    return result
  }

  function post(path: string, body: unknown, init: RequestInit = {}): Promise<Response> {
    const json = { ...headers, 'content-type': 'application/json' }
    return fetch(api + path, { method: 'POST', headers: json, body: JSON.stringify(body), ...init })
  }

  return {
    api,
    headers,
    control,
    post,
    get: (path: string) => fetch(api + path, { headers }),
    upload: (path: string, form: FormData) => fetch(api + path, { method: 'POST', headers, body: form }),
    connect: (query: Record<string, string> = {}, token = headers['x-access-token']) =>
      openSocket(buildSocketUrl(api, { platform: 'desktop', ...query }), token),
  }
}

/** A socket that queues its messages until they are read. */
function openSocket(url: string, token: string) {
  const socket = new WebSocket(url, buildAccessTokenProtocol(token))
  const received: PBWebSocketMessage[] = []
  const waiting: ((message: PBWebSocketMessage) => void)[] = []
  socket.on('message', (data: Buffer) => {
    const message = decodeEnvelope(data)
    const next = waiting.shift()
    if (next === undefined) received.push(message)
    else next(message)
  })
  const closed = new Promise<number>((resolve) => socket.on('close', resolve))
  const opened = new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject))

  function next(): Promise<PBWebSocketMessage> {
    const message = received.shift()
    return message === undefined ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve(message)
  }

  return { socket, next, closed, opened, send: (data: Uint8Array | string) => socket.send(data) }
}

/** Dictates the audio and returns the responses in order, up to the polished text or the first failure. */
export async function dictate(client: TestClient, pcm: Uint8Array, language = 'en'): Promise<string[]> {
  const { opened, next, send, socket } = client.connect()
  await opened
  send(
    encodeDictationStart(
      { language, encoding: 'pcm_s16le', sampleRate: 16_000 },
      { clientId: 'test', requestId: 'start' },
    ),
  )
  const story: string[] = []
  let isSpoken = false
  for (;;) {
    const message = await next()
    const line = describe(message)
    story.push(line)
    if (message.messageId === DICTATION_MESSAGE_ID.DICTATION_START && !message.error && !isSpoken) {
      isSpoken = true
      speak(decodeDictationStartResponse(message.data ?? new Uint8Array()).dictationSessionId)
    }
    if (message.messageId === SENTENCE_POLISH_STATUS_MESSAGE_ID || /error/.test(line)) break
  }
  socket.close()
  return story

  function speak(dictationSessionId: string): void {
    for (let start = 0; start < pcm.length; start += FRAME_BYTES) {
      const audioData = pcm.subarray(start, start + FRAME_BYTES)
      send(encodeDictationAudio({ dictationSessionId, seq: start / FRAME_BYTES + 1, audioData }))
    }
    send(encodeDictationEnd({ dictationSessionId }))
  }
}

function describe({ messageId, requestId, error, data = new Uint8Array() }: PBWebSocketMessage): string {
  if (error) return `error ${error}`
  if (messageId === DICTATION_MESSAGE_ID.DICTATION_START) return `reply to ${requestId}`
  if (messageId === SENTENCE_POLISH_STATUS_MESSAGE_ID) return `text: ${decodeSentencePolishStatus(data)?.polishedText}`
  const { eventType, errorCode } = decodeDictationEvent(data)
  return errorCode === undefined ? eventType : `${eventType} ${errorCode}`
}

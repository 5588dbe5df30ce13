/*
 * A local HTTP server for tests that records each request and replies with a function the test has
 * chosen. `events` and `json` build such functions, and `answerWith` puts one in place for all
 * requests that follow. Tests can wait for a request to arrive and for its connection to end.
 */
import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'

export interface ReceivedRequest {
  readonly path: string | undefined
  readonly headers: IncomingHttpHeaders
  readonly body: unknown
  /** Resolves when the connection ends, from either side. */
  readonly closed: Promise<unknown>
}

type Answer = (response: ServerResponse) => void

/** Responds with these events and ends; with `keepOpen` the stream stays open. */
export function events(frames: readonly (readonly [name: string, data: unknown])[], { keepOpen = false } = {}): Answer {
  return (response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream' })
    response.write(frames.map(([name, data]) => `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`).join(''))
    if (!keepOpen) response.end()
  }
}

export function json(status: number, body: unknown): Answer {
  return (response) => {
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
  }
}

/** A server that gives every request the response set last. */
export async function startScriptedBackend() {
  const requests: ReceivedRequest[] = []
  const waiting: ((request: ReceivedRequest) => void)[] = []
  // Until a test sets an answer, requests are recorded but get no response.
  let answer: Answer = () => {}
  const server = createServer(async (request, response) => {
    // Attached before the body is read, so an early disconnect is not missed.
    const closed = once(response, 'close')
    const { url: path, headers } = request
    const received = { path, headers, body: JSON.parse(await text(request)), closed }
    requests.push(received)
    // Each request wakes one waiter, the oldest.
    waiting.shift()?.(received)
    answer(response)
  })
  // Port 0 lets the system choose a free one.
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  // The base URL ends in two slashes, yet the compose test expects the clean path
  // `/api/agent/compose`.
  return {
    apiBaseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/api//`,
    requests,
    nextRequest: () => new Promise<ReceivedRequest>((resolve) => waiting.push(resolve)),
    answerWith(next: Answer) {
      answer = next
    },
    close() {
      // Streams held open would otherwise keep the server from closing.
      server.closeAllConnections()
      server.close()
    },
  }
}
export type ScriptedBackend = Awaited<ReturnType<typeof startScriptedBackend>>

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Addresses } from '../network/addresses'
import { decode, encode } from './codec'
import type { PageToCore, SyncRequest } from './page-messages'

/** Far more than any message of the application; the library's default is 100 MB. */
const MAX_MESSAGE_BYTES = 2 ** 30

/** A document of one of our windows, authenticated by the window's secret. */
export interface PageLine {
  connect(line: 'messages' | 'ports', socket: WebSocket): void
  receive(message: PageToCore): void
  answerSync(request: SyncRequest): Promise<unknown>
}

export interface LoopbackServerOptions {
  /** Returns undefined for a wrong secret, or for a document whose origin is not the window's. */
  findPage(secret: string, documentId: string, origin: string): Promise<PageLine | undefined>
  addresses: Addresses
  endlessDownloadUrl: string
  answerScheme(request: Request): Promise<Response>
}

/** Serves synchronous reads, sockets and custom schemes, to this browser's pages only. */
export class LoopbackServer {
  private readonly sockets = new WebSocketServer({
    noServer: true,
    perMessageDeflate: false,
    maxPayload: MAX_MESSAGE_BYTES,
    // The window's secret came as the subprotocol and was checked.
    handleProtocols: ([secret]) => secret ?? false,
  })

  private constructor(
    private readonly server: Server,
    private readonly options: LoopbackServerOptions,
  ) {
    server.on('request', (request, response) => {
      this.serve(request, response).catch(() => response.destroy())
    })
    server.on('upgrade', (request, socket, head) => {
      // Node removes its own error listener from an upgraded socket; without one, a reset ends the process.
      socket.on('error', () => {})
      this.upgrade(request, socket, head).catch(() => socket.destroy())
    })
  }

  static async listen(options: LoopbackServerOptions): Promise<LoopbackServer> {
    const server = createServer()
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
    return new LoopbackServer(server, options)
  }

  get port(): number {
    return (this.server.address() as AddressInfo).port
  }

  get host(): string {
    return `127.0.0.1:${this.port}`
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { host } = request.headers
    if (host === this.host) return this.serveSync(request, response)
    const browserAddress = `http://${host}${request.url}`
    if (browserAddress === this.options.endlessDownloadUrl) {
      response.writeHead(200, { 'content-type': 'application/octet-stream', 'x-content-type-options': 'nosniff' })
      return response.flushHeaders()
    }
    const address = this.options.addresses.toApplication(browserAddress)
    // A URL that maps to no custom scheme came from outside the browser.
    if (address === browserAddress) return refuse(response)
    await this.serveScheme(address, request, response)
  }

  private async serveSync(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { origin = 'null' } = request.headers
    response.setHeader('access-control-allow-origin', origin)
    const page = await this.findPage(request, String(request.headers.accept))
    if (page === undefined || request.method !== 'POST') return refuse(response)
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk)
    response.end(encode(await page.answerSync(decode(Buffer.concat(chunks)) as SyncRequest)))
  }

  private async serveScheme(address: string, incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const aborted = new AbortController()
    response.on('close', () => aborted.abort())
    const method = incoming.method ?? 'GET'
    const request = new Request(address, {
      method,
      headers: toHeaders(incoming, this.options.addresses.toApplication),
      signal: aborted.signal,
      ...(method === 'GET' || method === 'HEAD' ? {} : { body: Readable.toWeb(incoming) as BodyInit, duplex: 'half' }),
    })
    const answer = await this.options.answerScheme(Object.assign(request, { initiatorOrigin: readInitiator(request) }))
    const { toBrowser } = this.options.addresses
    const headers = [...answer.headers].flatMap(([name, value]) => [
      name,
      name === 'access-control-allow-origin' ? toBrowser(value) : value,
    ])
    response.writeHead(answer.status, headers)
    if (answer.body === null) return void response.end()
    // When the page stops reading, this also cancels the handler's stream.
    await pipeline(Readable.fromWeb(answer.body as ReadableStream), response)
  }

  private async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    const page = await this.findPage(request, String(request.headers['sec-websocket-protocol']))
    if (page === undefined || request.headers.host !== this.host) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      return
    }
    this.sockets.handleUpgrade(request, socket, head, (webSocket) => {
      webSocket.on('error', (error) => console.error(`host: a page's connection failed: ${error.message}`))
      page.connect(request.url?.startsWith('/ports') ? 'ports' : 'messages', webSocket)
      webSocket.on('message', (bytes: Buffer) => {
        const message = readMessage(bytes)
        if (message === undefined) webSocket.terminate()
        else page.receive(message)
      })
    })
  }

  private findPage({ url, headers }: IncomingMessage, secret: string): Promise<PageLine | undefined> {
    const documentId = new URL(url ?? '/', `http://${this.host}`).searchParams.get('document')
    return this.options.findPage(secret, String(documentId), headers.origin ?? 'null')
  }
}

function readMessage(bytes: Buffer): PageToCore | undefined {
  try {
    return decode(bytes) as PageToCore
  } catch {
    return undefined
  }
}

function refuse(response: ServerResponse): void {
  response.writeHead(403).end()
}

/** The origin of the page that asks. A request that the browser starts itself has none. */
function readInitiator({ headers }: Request): string | undefined {
  const [origin] = /^[^:]+:\/\/[^/]+/.exec(headers.get('origin') ?? headers.get('referer') ?? '') ?? []
  return origin
}

/** Maps `origin` and `referer` back to the application's URLs. */
function toHeaders({ headers }: IncomingMessage, toApplication: (address: string) => string): Headers {
  const { host: _, connection: __, ...passed } = headers
  const entries = Object.entries(passed).map(([name, value]): [string, string] => [name, String(value)])
  return new Headers(
    entries.map(([name, value]) => [name, /^(origin|referer)$/.test(name) ? toApplication(value) : value]),
  )
}

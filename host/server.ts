/*
 * Listens on a loopback port and serves pages over HTTP and WebSocket. The Host header divides the
 * HTTP requests: those for the server's own host are synchronous questions to the core, the others
 * are translated to application addresses and answered by the scheme handler. Questions and
 * sockets must first find their page by secret, document id and origin, and only then is their
 * content decoded and passed on.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { type WebSocket, WebSocketServer } from 'ws'
import { decode, encode } from './codec'
import type { PageToCore, SyncRequest } from './page-messages'

/** A document of one of our windows, which has shown the window's secret. */
export interface PageLine {
  /**
   * Called when the handshake is complete, before a message from this socket reaches receive.
   */
  connect(line: 'messages' | 'ports', socket: WebSocket): void
  receive(message: PageToCore): void
  answerSync(request: SyncRequest): Promise<unknown>
}

export interface LoopbackServerOptions {
  /** Nothing for a wrong secret, or a document of another origin than the window's. */
  findPage(secret: string, documentId: string, origin: string): Promise<PageLine | undefined>
  /**
   * Has to return an address that it cannot map unchanged, because serve recognises foreign hosts
   * by that equality.
   */
  toApplicationAddress(address: string): string
  answerScheme(request: Request): Promise<Response>
}

/** What pages reach of the core: synchronous reads, sockets and the application's own schemes. Only for this browser. */
export class LoopbackServer {
  private readonly sockets = new WebSocketServer({
    noServer: true,
    perMessageDeflate: false,
    // The window's secret came as the subprotocol and was checked.
    handleProtocols: ([secret]) => secret ?? false,
  })

  /**
   * Private because `port` and `host` need a listening server: address() is null before that.
   * `listen` waits first and constructs afterwards.
   */
  private constructor(
    private readonly server: Server,
    private readonly options: LoopbackServerOptions,
  ) {
    // Both handlers are asynchronous. Without the catch, a failure would be an unhandled rejection
    // and leave the connection hanging.
    server.on('request', (request, response) => {
      this.serve(request, response).catch(() => response.destroy())
    })
    server.on('upgrade', (request, socket, head) => {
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
    const address = this.options.toApplicationAddress(browserAddress)
    // An address that belongs to no scheme came from outside the browser.
    if (address === browserAddress) return refuse(response)
    await this.serveScheme(address, request, response)
  }

  private async serveSync(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { origin = 'null' } = request.headers
    // Set before the page is looked up, so that a refusal has it too. Without it the browser hides
    // the answer from a page of another origin.
    response.setHeader('access-control-allow-origin', origin)
    // The secret comes in Accept, which a page can set on a cross-origin request without a
    // preflight. A preflight would fail here, as its method is not POST.
    const page = await this.findPage(request, String(request.headers.accept))
    if (page === undefined || request.method !== 'POST') return refuse(response)
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk)
    response.end(encode(await page.answerSync(decode(Buffer.concat(chunks)) as SyncRequest)))
  }

  private async serveScheme(address: string, incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const aborted = new AbortController()
    // Lets the scheme handler notice through the request's signal that the connection has closed.
    response.on('close', () => aborted.abort())
    const method = incoming.method ?? 'GET'
    // The Request constructor throws for a GET or HEAD with a body, and demands `duplex` when the
    // body is a stream.
    const request = new Request(address, {
      method,
      headers: toHeaders(incoming, this.options.toApplicationAddress),
      signal: aborted.signal,
      ...(method === 'GET' || method === 'HEAD' ? {} : { body: Readable.toWeb(incoming) as BodyInit, duplex: 'half' }),
    })
    const answer = await this.options.answerScheme(request)
    // writeHead takes names and values in one flat list: [["a", "1"], ["b", "2"]] becomes ["a",
    // "1", "b", "2"].
    response.writeHead(answer.status, [...answer.headers].flat())
    // With no body nothing would be piped, so the response has to be ended here.
    if (answer.body === null) return void response.end()
    // A page that turns away ends the stream early.
    Readable.fromWeb(answer.body as ReadableStream)
      .on('error', () => response.destroy())
      .pipe(response)
  }

  private async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    // A page cannot set headers of its own on a WebSocket, only subprotocols, so the secret
    // travels as one.
    const page = await this.findPage(request, String(request.headers['sec-websocket-protocol']))
    if (page === undefined || request.headers.host !== this.host) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      return
    }
    this.sockets.handleUpgrade(request, socket, head, (webSocket) => {
      // The URL still has its query, as in "/ports?document=7", hence the comparison by prefix.
      page.connect(request.url?.startsWith('/ports') ? 'ports' : 'messages', webSocket)
      webSocket.on('message', (message: Buffer) => page.receive(decode(message) as PageToCore))
    })
  }

  private findPage({ url, headers }: IncomingMessage, secret: string): Promise<PageLine | undefined> {
    // The base only makes the relative URL parseable. A missing parameter becomes the text "null"
    // and is looked up like any other id.
    const documentId = new URL(url ?? '/', `http://${this.host}`).searchParams.get('document')
    return this.options.findPage(secret, String(documentId), headers.origin ?? 'null')
  }
}

function refuse(response: ServerResponse): void {
  response.writeHead(403).end()
}

/** The application sees its own addresses, in `origin` and `referer` as well. */
function toHeaders({ headers }: IncomingMessage, toApplication: (address: string) => string): Headers {
  // These two describe the connection to this server, not the address that the application sees.
  const { host: _, connection: __, ...passed } = headers
  const entries = Object.entries(passed).map(([name, value]): [string, string] => [name, String(value)])
  return new Headers(
    entries.map(([name, value]) => [name, /^(origin|referer)$/.test(name) ? toApplication(value) : value]),
  )
}

/*
 * Lets the application see, change or refuse the headers of requests and of their answers. One
 * listener is kept for each direction; setting another replaces it and emits '-change', after
 * which the pattern getters give the new addresses. The judge methods pass the details to ask(),
 * which waits for the listener if the address matches, and they bring its answer into one form, or
 * return undefined for a refusal.
 */
import { HostObject } from './host-object'

export type RequestHeaders = Record<string, string>
export type ResponseHeaders = Record<string, string[]>

export interface RequestDetails {
  url: string
  method: string
  resourceType: string
  referrer: string
  timestamp: number
  /** The page that sends the request. */
  webContents: object
  webContentsId: number
}

interface Filter {
  urls: string[]
}

interface RequestAnswer {
  cancel?: boolean
  requestHeaders?: Record<string, string | string[]>
}
interface ResponseAnswer {
  cancel?: boolean
  responseHeaders?: Record<string, string | string[]>
}

type Listener<Details, Answer> = (details: Details, callback: (answer: Answer) => void) => void
type RequestListener = Listener<RequestDetails & { requestHeaders: RequestHeaders }, RequestAnswer>
type ResponseListener = Listener<
  RequestDetails & { responseHeaders: ResponseHeaders; statusCode: number },
  ResponseAnswer
>

interface Registration<L> {
  listener: L
  /** With "*" for any text, as the browser takes them. */
  patterns: string[]
  matches(url: string): boolean
}

/** Lets the application change the headers of its pages' requests. */
export class WebRequest extends HostObject {
  private beforeSend: Registration<RequestListener> | undefined
  private received: Registration<ResponseListener> | undefined

  /** The addresses whose requests, or whose answers, the application wants to see. */
  get requestPatterns(): string[] {
    return this.beforeSend?.patterns ?? []
  }

  get responsePatterns(): string[] {
    return this.received?.patterns ?? []
  }

  onBeforeSendHeaders(...args: [RequestListener | null] | [Filter, RequestListener | null]): void {
    // A null listener clears the registration, and requestPatterns is then empty. The emit follows
    // the assignment so that whoever hears it reads the new patterns.
    this.beforeSend = register(args)
    this.emit('-change')
  }

  onHeadersReceived(...args: [ResponseListener | null] | [Filter, ResponseListener | null]): void {
    this.received = register(args)
    this.emit('-change')
  }

  /** The headers to send, or nothing when the request is refused. */
  async judgeRequest(details: RequestDetails, requestHeaders: RequestHeaders): Promise<RequestHeaders | undefined> {
    const answer = await ask(this.beforeSend, { ...details, requestHeaders })
    if (answer.cancel) return undefined
    if (answer.requestHeaders === undefined) return requestHeaders
    // The answer replaces the whole set, so a header that it omits is gone. An array becomes one
    // string: ['a', 'b'] gives 'a,b'.
    return Object.fromEntries(Object.entries(answer.requestHeaders).map(([name, value]) => [name, String(value)]))
  }

  async judgeResponse(
    details: RequestDetails,
    statusCode: number,
    responseHeaders: ResponseHeaders,
  ): Promise<ResponseHeaders | undefined> {
    const answer = await ask(this.received, { ...details, statusCode, responseHeaders })
    if (answer.cancel) return undefined
    const changed = Object.entries(answer.responseHeaders ?? responseHeaders)
    // Answers hold a list for each name. 'a' becomes ['a'], while flat() keeps ['a', 'b'] from
    // being nested.
    return Object.fromEntries(changed.map(([name, value]) => [name, [value].flat()]))
  }
}

function register<L>(args: [L | null] | [Filter, L | null]): Registration<L> | undefined {
  // Without a filter the listener gets all addresses. An empty urls list matches none.
  const [filter, listener] = args.length === 2 ? args : [{ urls: ['<all_urls>'] }, args[0]]
  if (listener === null) return undefined
  const patterns = filter.urls.map((url) => (url === '<all_urls>' ? '*' : url))
  const expressions = patterns.map(toExpression)
  return { listener, patterns, matches: (url) => expressions.some((expression) => expression.test(url)) }
}

function toExpression(pattern: string): RegExp {
  // Escaping leaves '*' alone, so the second step still finds it; in the other order the dot of
  // '.*' would be escaped too. 'a*.b?' becomes ^a.*\.b\?$, and the anchors make it cover the whole
  // address.
  const escaped = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')
  return new RegExp(`^${escaped}$`)
}

function ask<Details extends { url: string }, Answer extends object>(
  registration: Registration<Listener<Details, Answer>> | undefined,
  details: Details,
): Promise<Partial<Answer>> {
  // An empty answer leaves the headers as they were in both judge methods.
  if (!registration?.matches(details.url)) return Promise.resolve({})
  // The request waits until the listener calls back. Only the first call counts, since a promise
  // settles once.
  return new Promise((resolve) => registration.listener(details, resolve))
}

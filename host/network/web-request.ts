/*
 * Keeps at most one listener per stage, with the parsed URL patterns it applies to. Registering
 * one emits `-change`, which tells whoever reads the pattern getters to read them again. The two
 * judge methods then put a request or response to the listener and turn its answer into the
 * headers to use, or undefined for a cancellation.
 */
import { HostObject } from '../host-object'
import { matchesUrl, parseUrlPattern, type UrlPattern } from './url-pattern'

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
  frame: object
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
  patterns: UrlPattern[]
}

/** Lets the application cancel its pages' requests and change their headers. */
export class WebRequest extends HostObject {
  private beforeSend: Registration<RequestListener> | undefined
  private received: Registration<ResponseListener> | undefined

  /** The URLs whose requests or responses the application wants to see. */
  get requestPatterns(): UrlPattern[] {
    return this.beforeSend?.patterns ?? []
  }

  get responsePatterns(): UrlPattern[] {
    return this.received?.patterns ?? []
  }

  onBeforeSendHeaders(...args: [RequestListener | null] | [Filter, RequestListener | null]): void {
    // A bad pattern throws here, before the assignment, so the earlier listener stays and no
    // change is announced.
    this.beforeSend = register(args)
    this.emit('-change')
  }

  onHeadersReceived(...args: [ResponseListener | null] | [Filter, ResponseListener | null]): void {
    this.received = register(args)
    this.emit('-change')
  }

  /** Returns the headers to send, or undefined when the request is cancelled. */
  async judgeRequest(details: RequestDetails, requestHeaders: RequestHeaders): Promise<RequestHeaders | undefined> {
    const answer = await ask(this.beforeSend, { ...details, requestHeaders })
    if (answer.cancel) return undefined
    // Returns the object that was passed in, not a copy, so a caller can tell by identity that
    // nothing was changed.
    if (answer.requestHeaders === undefined) return requestHeaders
    // The answer replaces the whole set, so a header it leaves out is not sent. A list becomes one
    // string: `['a', 'b']` gives `a,b`.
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
    // Brings both forms to a list: `'a'` becomes `['a']`, and `['a', 'b']` stays as it is.
    return Object.fromEntries(changed.map(([name, value]) => [name, [value].flat()]))
  }
}

function register<L>(args: [L | null] | [Filter, L | null]): Registration<L> | undefined {
  // A lone argument is the listener, and an empty filter stands for all URLs. A null listener
  // removes the registration, though the patterns beside it are still parsed and can throw.
  const [{ urls }, listener] = args.length === 2 ? args : [{ urls: [] }, args[0]]
  const patterns = (urls.length === 0 ? ['<all_urls>'] : urls).map(parseUrlPattern)
  return listener === null ? undefined : { listener, patterns }
}

function ask<Details extends { url: string }, Answer extends object>(
  registration: Registration<Listener<Details, Answer>> | undefined,
  details: Details,
): Promise<Partial<Answer>> {
  // The listener is asked only about URLs that match its own patterns. For others the empty answer
  // means neither cancelled nor changed.
  if (!registration?.patterns.some((pattern) => matchesUrl(pattern, details.url))) return Promise.resolve({})
  // The request waits until the listener calls back, with no time limit, and only the first call
  // counts.
  return new Promise((resolve) => registration.listener(details, resolve))
}

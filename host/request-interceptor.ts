/*
 * Pauses a page's requests through the DevTools Fetch domain and puts them before the
 * application's web request listeners. Every pause event goes to one function, which tells the
 * response stage from the request stage and answers with continue or fail; until that answer the
 * request stays held. The patterns that select what pauses are rebuilt from the listeners whenever
 * these change, until the session ends.
 */
import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from './devtools'
import type { RequestDetails, ResponseHeaders, WebRequest } from './web-request'

type PausedRequest = Protocol.Fetch.RequestPausedEvent
type Pattern = Protocol.Fetch.RequestPattern

export interface InterceptorOptions {
  session: DevToolsSession
  webRequest: WebRequest
  /** The page that sends the requests. */
  contents: { id: number }
  mainFrameId: string
  /** Whether the page may go there. */
  mayNavigate(url: string, isRedirect: boolean): boolean
}

const DOCUMENTS: Pattern = { resourceType: 'Document', requestStage: 'Request' }
const toPattern = (requestStage: Pattern['requestStage']) => (urlPattern: string) => ({ urlPattern, requestStage })

/** Holds a page's requests until the application has judged them: where it goes, and what its headers say. */
export function interceptRequests({
  session,
  webRequest,
  contents,
  mainFrameId,
  mayNavigate,
}: InterceptorOptions): void {
  // Sends the complete list each time, not a difference. Documents stay in it even without any
  // listener, because mayNavigate has to see the page's navigations.
  function enable(): void {
    const requests = webRequest.requestPatterns.map(toPattern('Request'))
    const responses = webRequest.responsePatterns.map(toPattern('Response'))
    session.send('Fetch.enable', { patterns: [DOCUMENTS, ...requests, ...responses] }).catch(() => {})
  }

  async function judge(paused: PausedRequest): Promise<void> {
    const { requestId, request, responseStatusCode: status, responseErrorReason } = paused
    const details = describe(paused, contents)
    // Only a pause at the response stage has a status code or an error reason.
    if (status !== undefined) {
      const headers = await webRequest.judgeResponse(details, status, groupHeaders(paused.responseHeaders))
      if (headers === undefined) return abort(requestId)
      // The protocol wants a flat list, so a name with two values becomes two entries.
      const responseHeaders = Object.entries(headers).flatMap(([name, values]) =>
        values.map((value) => ({ name, value })),
      )
      return session.send('Fetch.continueResponse', { requestId, responseCode: status, responseHeaders })
    }
    // A failed response has no headers to judge. Continuing lets the page see the failure.
    if (responseErrorReason !== undefined) return session.send('Fetch.continueRequest', { requestId })

    // Frames inside the page load documents too, so the frame id has to match as well.
    const isPage = paused.resourceType === 'Document' && paused.frameId === mainFrameId
    if (isPage && !mayNavigate(request.url, paused.redirectedRequestId !== undefined)) return abort(requestId)
    // Unchanged headers are recognised by identity: judgeRequest has to give back the same object,
    // as an equal copy would be sent as named headers.
    const headers = await webRequest.judgeRequest(details, request.headers)
    if (headers === undefined) return abort(requestId)
    // Headers that are named are no longer the browser's to complete, so unchanged ones stay out.
    if (headers === request.headers) return session.send('Fetch.continueRequest', { requestId })
    const entries = Object.entries(headers).map(([name, value]) => ({ name, value }))
    return session.send('Fetch.continueRequest', { requestId, headers: entries })
  }

  function abort(requestId: string): Promise<void> {
    return session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  }

  session.on('Fetch.requestPaused', (paused) => {
    // A page that is gone needs no answer.
    judge(paused).catch(() => {})
  })
  webRequest.on('-change', enable)
  // Otherwise a later change would still send patterns to the ended session.
  session.onEnd(() => webRequest.off('-change', enable))
  enable()
}

function describe({ request, resourceType }: PausedRequest, contents: { id: number }): RequestDetails {
  return {
    url: request.url,
    method: request.method,
    resourceType: resourceType === 'Document' ? 'mainFrame' : resourceType.toLowerCase(),
    referrer: request.headers.Referer ?? '',
    timestamp: Date.now(),
    webContents: contents,
    webContentsId: contents.id,
  }
}

function groupHeaders(entries: Protocol.Fetch.HeaderEntry[] = []): ResponseHeaders {
  const headers: ResponseHeaders = {}
  // Repeated names collect in order: two entries "a" and "b" under one name give ["a", "b"], which
  // judge takes apart again.
  for (const { name, value } of entries) headers[name] = [...(headers[name] ?? []), value]
  return headers
}

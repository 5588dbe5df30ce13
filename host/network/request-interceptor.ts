/*
 * Has the browser pause a page's requests through the DevTools `Fetch` domain and settles each
 * paused one by continuing or failing it. `judge` takes both stages: a request passes the
 * navigation check and then `webRequest`, a response only `webRequest`. The listeners see
 * application addresses, which `describe` translates from the browser's. The subframe map is kept
 * up to date by page events meanwhile, so that a request can be tied to its frame.
 */
import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'
import { readOrigin, type WebFrameMain } from '../page/web-frame'
import { toBrowserGlob, type UrlPattern } from './url-pattern'
import type { RequestDetails, ResponseHeaders, WebRequest } from './web-request'

type PausedRequest = Protocol.Fetch.RequestPausedEvent
type Pattern = Protocol.Fetch.RequestPattern

export interface InterceptorOptions {
  session: DevToolsSession
  webRequest: WebRequest
  /** The page that sends the requests. */
  contents: { id: number }
  mainFrameId: string
  readMainFrame(): WebFrameMain
  mayNavigate(url: string, isRedirect: boolean): boolean
  /** The main frame's request for a new document was let through. */
  onNavigationStart(url: string): void
}

const DOCUMENTS: Pattern = { resourceType: 'Document', requestStage: 'Request' }

/** Electron's names for resource types, where they are not the browser's in lower case. */
const RESOURCE_TYPES: Record<string, string> = { Fetch: 'xhr', EventSource: 'xhr', Document: 'subFrame' }

/** Pauses a page's requests until the application has decided on navigations, cancellation and headers. */
export function interceptRequests(options: InterceptorOptions): void {
  const { session, webRequest, contents, mainFrameId } = options
  const { addresses, pageConfig } = runtime()
  const subframeUrls = followSubframes(session)

  // Sends the complete list of patterns each time, at the start and after each `-change`. Document
  // requests are always in it, so navigations are judged even when no `webRequest` listener is
  // registered.
  function enable(): void {
    const toPattern = (requestStage: Pattern['requestStage']) => (pattern: UrlPattern) => ({
      urlPattern: toBrowserGlob(pattern),
      requestStage,
    })
    const requests = webRequest.requestPatterns.map(toPattern('Request'))
    const responses = webRequest.responsePatterns.map(toPattern('Response'))
    session.send('Fetch.enable', { patterns: [DOCUMENTS, ...requests, ...responses] }).catch(() => {})
  }

  function describeFrame(frameId: string): object {
    const top = options.readMainFrame()
    const browserUrl = subframeUrls.get(frameId)
    // The main frame is not in the map, so its own requests end here, as do those of a frame that
    // is not known.
    if (browserUrl === undefined) return top
    const url = addresses.toApplication(browserUrl)
    // `isDestroyed` looks in the live map, so it turns true later, when the frame is detached or
    // the main frame gets a new document.
    return { url, origin: readOrigin(url), parent: top, top, isDestroyed: () => !subframeUrls.has(frameId) }
  }

  function describe({ request, resourceType, frameId }: PausedRequest): RequestDetails {
    // A subframe's document also has the type `Document`; only the frame id tells the two apart.
    // With another id the table below makes it `subFrame`.
    const isPage = resourceType === 'Document' && frameId === mainFrameId
    return {
      url: addresses.toApplication(request.url),
      method: request.method,
      resourceType: isPage ? 'mainFrame' : (RESOURCE_TYPES[resourceType] ?? resourceType.toLowerCase()),
      referrer: addresses.toApplication(request.headers.Referer ?? ''),
      timestamp: Date.now(),
      webContents: contents,
      webContentsId: contents.id,
      frame: describeFrame(frameId),
    }
  }

  async function judge(paused: PausedRequest): Promise<void> {
    const { requestId, request, responseStatusCode: status, responseErrorReason } = paused
    // The runtime's own traffic is not the application's to see.
    if (request.url.startsWith(`http://${pageConfig.server}/`))
      return session.send('Fetch.continueRequest', { requestId })
    const details = describe(paused)
    // Electron does not ask about what the application serves itself, on a scheme of its own.
    const isServedHere = details.url !== request.url
    // A status means that the request is paused for the second time, now with its response
    // headers.
    if (status !== undefined && !isServedHere) {
      const headers = await webRequest.judgeResponse(details, status, groupHeaders(paused.responseHeaders))
      if (headers === undefined) return abort(requestId)
      // Undoes `groupHeaders`, one entry per value: `{ 'Set-Cookie': ['a', 'b'] }` becomes two
      // `Set-Cookie` entries, so repeated headers stay separate.
      const responseHeaders = Object.entries(headers).flatMap(([name, values]) =>
        values.map((value) => ({ name, value })),
      )
      return session.send('Fetch.continueResponse', { requestId, responseCode: status, responseHeaders })
    }
    // What is left of the response stage, a failed request or a response served here, goes on
    // unchanged. It must not reach the code below, which would judge it as a new request.
    if (status !== undefined || responseErrorReason !== undefined)
      return session.send('Fetch.continueRequest', { requestId })

    if (details.resourceType === 'mainFrame') {
      // A redirect pauses the navigation again. `mayNavigate` is asked once more, with the flag
      // set, but the start is not announced a second time.
      const isRedirect = paused.redirectedRequestId !== undefined
      if (!options.mayNavigate(details.url, isRedirect)) return abort(requestId)
      if (!isRedirect) options.onNavigationStart(details.url)
    }
    // Both the request served here and an unchanged answer yield the very same object, which the
    // identity check below relies on. A copy with equal contents would count as changed.
    const headers = isServedHere ? request.headers : await webRequest.judgeRequest(details, request.headers)
    if (headers === undefined) return abort(requestId, 'BlockedByClient')
    // Passing headers stops the browser from adding its own, so unchanged ones are not passed.
    if (headers === request.headers) return session.send('Fetch.continueRequest', { requestId })
    const entries = Object.entries(headers).map(([name, value]) => ({ name, value }))
    return session.send('Fetch.continueRequest', { requestId, headers: entries })
  }

  function abort(requestId: string, errorReason: Protocol.Network.ErrorReason = 'Aborted'): Promise<void> {
    return session.send('Fetch.failRequest', { requestId, errorReason })
  }

  session.on('Fetch.requestPaused', (paused) => {
    // Fails only when the page is gone.
    judge(paused).catch(() => {})
  })
  webRequest.on('-change', enable)
  // Without this, `webRequest` would keep calling `enable` for a session that has ended.
  session.onEnd(() => webRequest.off('-change', enable))
  enable()
}

/** The URLs of the page's subframes, by frame id. */
function followSubframes(session: DevToolsSession): ReadonlyMap<string, string> {
  const urls = new Map<string, string>()
  // A new frame counts as `about:blank` until its first navigation is reported, so its requests
  // are not taken for the main frame's.
  session.on('Page.frameAttached', ({ frameId }) => urls.set(frameId, 'about:blank'))
  session.on('Page.frameDetached', ({ frameId }) => urls.delete(frameId))
  session.on('Page.frameNavigated', ({ frame }) => {
    // A frame without a parent is the main frame, and its new document replaces all the subframes.
    if (frame.parentId === undefined) urls.clear()
    else urls.set(frame.id, frame.url)
  })
  return urls
}

/**
 * Collects repeated headers under one name, in order: entries `Set-Cookie: a` and `Set-Cookie: b`
 * give `['a', 'b']`. Names are compared as spelled, so a different case makes a separate key.
 */
function groupHeaders(entries: Protocol.Fetch.HeaderEntry[] = []): ResponseHeaders {
  const headers: ResponseHeaders = {}
  for (const { name, value } of entries) headers[name] = [...(headers[name] ?? []), value]
  return headers
}

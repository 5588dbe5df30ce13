/*
 * Signs a user in through the system's browser and receives the identity token on a temporary
 * local HTTP server. `begin` starts the server on a free port and opens the hosted page with that
 * port and a random state. The browser comes back to the landing path, whose page posts the token
 * to the submit path. `pendingFlow` holds the one flow that may still end; callbacks compare
 * themselves with it, so that late events of an older flow have no effect.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto'
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import { IpcCancelledError } from '#main/ipc/ipc-error'
import type { MainLogger } from '#main/lib/logger'
import type { AppLocale } from '#shared/identity/app-locale'
import { renderLandingPage } from './oauth-landing-page'

type OAuthProvider = 'apple' | 'microsoft' | 'google'

const HOSTED_AUTHORIZE_PATH = '/auth/desktopOAuth'
const LANDING_PATH = '/done'
const SUBMIT_PATH = '/submit'
const FLOW_TIMEOUT_MS = 5 * 60_000
const MAX_BODY_BYTES = 16 * 1024

interface OAuthLoopbackFlow {
  readonly state: string
  readonly server: http.Server
  readonly timer: NodeJS.Timeout
  /**
   * Resolves or, with `fail`, rejects the promise of `begin`. Neither releases the timer and the
   * server, so `teardown` comes first.
   */
  settle(identityToken: string): void
  fail(error: Error): void
}

export interface OAuthLoopbackOptions {
  /** Where the hosted sign-in page is; none when this backend has no web application. */
  readonly webOrigin: string | null
  readonly cellId: string
  readonly log: MainLogger
  getLocale(): AppLocale
  openExternal(url: string): Promise<void>
}

export interface OAuthLoopback {
  /** Signs in with a provider in the system's browser; ends with the provider's identity token. */
  begin(provider: OAuthProvider): Promise<{ identityToken: string }>
  cancel(): void
}

/** Compares in constant time, to prevent timing attacks. */
function isStateMatch(given: string, expected: string): boolean {
  const [left, right] = [Buffer.from(given), Buffer.from(expected)]
  // `timingSafeEqual` throws on buffers of different lengths, hence the length check before it.
  return left.length === right.length && timingSafeEqual(left, right)
}

async function readSubmission(request: IncomingMessage): Promise<{ identityToken: string; state: string }> {
  const chunks: Buffer[] = []
  let size = 0
  try {
    for await (const chunk of request) {
      // Counted before the chunk is kept, so that a large body is never collected: 16384 bytes
      // pass, 16385 do not.
      size += chunk.length
      if (size > MAX_BODY_BYTES) {
        request.destroy()
        return { identityToken: '', state: '' }
      }
      chunks.push(chunk)
    }
    const body: unknown = JSON.parse(Buffer.concat(chunks).toString('utf8'))
    // JSON `null` cannot be destructured, so it becomes an empty object here. Fields that are not
    // strings end up empty below.
    const { identityToken, state } = (body ?? {}) as Record<string, unknown>
    return {
      identityToken: typeof identityToken === 'string' ? identityToken.trim() : '',
      state: typeof state === 'string' ? state : '',
    }
  } catch {
    // What cannot be read counts as an empty submission, which the caller refuses.
    return { identityToken: '', state: '' }
  }
}

export function createOAuthLoopback(options: OAuthLoopbackOptions): OAuthLoopback {
  const { webOrigin, cellId, log, getLocale, openExternal } = options
  let pendingFlow: OAuthLoopbackFlow | null = null

  // Stops new connections but lets a reply in progress finish. `pendingFlow` is cleared only if it
  // is still this flow, so that a newer one survives.
  function teardown(flow: OAuthLoopbackFlow): void {
    clearTimeout(flow.timer)
    flow.server.close()
    if (pendingFlow === flow) pendingFlow = null
  }

  function cancel(): void {
    const flow = pendingFlow
    if (flow === null) return
    teardown(flow)
    flow.fail(new IpcCancelledError())
  }

  const end = (response: ServerResponse, status: number) => response.writeHead(status).end()

  function land(flow: OAuthLoopbackFlow, url: URL, response: ServerResponse): void {
    if (!isStateMatch(url.searchParams.get('state') ?? '', flow.state)) {
      log.warn('oauth', 'loopback landing state mismatch')
      end(response, 404)
      return
    }
    // The page contains the state, so it must not stay in the browser's cache.
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' })
    response.end(renderLandingPage(SUBMIT_PATH, flow.state, getLocale()))
  }

  async function submit(flow: OAuthLoopbackFlow, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { identityToken, state } = await readSubmission(request)
    // An oversized body destroyed the connection, so nobody is left to answer.
    if (response.destroyed) return
    // The flow may have been cancelled, replaced or completed while the body was being read, so it
    // is checked again after the wait.
    if (pendingFlow !== flow || !isStateMatch(state, flow.state)) {
      log.warn('oauth', 'loopback submit state mismatch')
      end(response, 404)
      return
    }
    if (identityToken === '') {
      log.warn('oauth', 'loopback submit without token')
      end(response, 400)
      return
    }
    // The reply is ended before the server closes, so that the page can still show its success.
    end(response, 204)
    teardown(flow)
    flow.settle(identityToken)
  }

  function answer(server: http.Server, request: IncomingMessage, response: ServerResponse): void {
    const flow = pendingFlow
    // A connection to an earlier flow's server can outlive that flow; its requests must not reach
    // the current one.
    if (flow === null || flow.server !== server || !URL.canParse(request.url ?? '', 'http://127.0.0.1')) {
      end(response, 404)
      return
    }
    const url = new URL(request.url ?? '', 'http://127.0.0.1')
    // Accepts trailing slashes: "/done/" becomes "/done".
    const path = url.pathname.replace(/\/+$/, '')
    if (request.method === 'GET' && path === LANDING_PATH) land(flow, url, response)
    else if (request.method === 'POST' && path === SUBMIT_PATH) void submit(flow, request, response)
    else end(response, 404)
  }

  function startFlow(origin: string, provider: OAuthProvider): Promise<{ identityToken: string }> {
    const state = randomBytes(32).toString('base64url')
    return new Promise((resolve, reject) => {
      const server = http.createServer((request, response) => answer(server, request, response))
      const endWith = (error: Error) => {
        // Timeout, server error and browser failure all end here. The first to arrive takes
        // effect; after a cancel or a success none does.
        if (pendingFlow !== flow) return
        teardown(flow)
        reject(error)
      }
      const timer = setTimeout(() => endWith(new Error('OAuth flow timed out')), FLOW_TIMEOUT_MS)
      // Waiting for a sign-in must not keep the process alive.
      timer.unref()
      const flow: OAuthLoopbackFlow = {
        state,
        server,
        timer,
        settle: (identityToken) => resolve({ identityToken }),
        fail: reject,
      }
      // Pending before the server listens: the user may cancel, or begin again, at any moment.
      pendingFlow = flow
      server.on('error', endWith)
      server.listen(0, '127.0.0.1', () => {
        // A cancel before the server was listening may have closed nothing, so it is closed here
        // and no browser opens.
        if (pendingFlow !== flow) {
          server.close()
          return
        }
        const address = server.address()
        if (address === null || typeof address === 'string') {
          endWith(new Error('Failed to resolve loopback port'))
          return
        }
        const page = new URL(HOSTED_AUTHORIZE_PATH, origin)
        page.search = String(new URLSearchParams({ provider, port: String(address.port), state }))
        openExternal(page.href).catch((error: unknown) => {
          // The page recognises this text; the system's own error would be classified by its code.
          log.warn('oauth', 'Failed to open system browser', { error: String(error) })
          endWith(new Error('Failed to open system browser'))
        })
      })
    })
  }

  return {
    async begin(provider) {
      // Ends the earlier sign-in first, even when this one then fails for lack of a web origin.
      cancel()
      if (webOrigin === null) throw new Error(`No hosted OAuth origin for backend cell: ${cellId}`)
      return startFlow(webOrigin, provider)
    },
    cancel,
  }
}

import { parseOriginKey } from '#main/ipc/trusted-sender'
import type { ByteRange } from '#shared/recording-domain/storage/pcm-geometry'
import { parseByteRangeHeader } from './byte-range-header'
import type { PlaybackMedium } from './playback'

const MEDIA_STREAM_CHUNK_BYTES = 64 * 1024

/** A request on one of our own schemes. */
export interface SchemeRequest extends Request {
  /** The origin that asks, as Electron knows it. The page has no say in it. */
  readonly initiatorOrigin?: string
}

export interface MediaProtocolOptions {
  isTrustedRequester(origin: string): boolean
  resolvePlaybackToken(token: string): PlaybackMedium | undefined
  onSecurityViolation(keys: string[]): void
}

function hasTraversalSignal(pathname: string): boolean {
  try {
    return /\.\.|%2e|%2f|%5c|\\/i.test(pathname) || /\.\.|\\/.test(decodeURIComponent(pathname))
  } catch {
    return true
  }
}

function buildBaseHeaders(trustedOrigin: string | null): Record<string, string> {
  return {
    'cache-control': 'no-store',
    'x-content-type-options': 'nosniff',
    ...(trustedOrigin !== null && {
      'access-control-allow-origin': trustedOrigin,
      'access-control-expose-headers': 'Content-Range, Accept-Ranges, Content-Length',
      vary: 'Origin',
    }),
  }
}

/** Reads one piece each time the consumer asks for one. */
function createChunkedMediaStream(medium: PlaybackMedium, { start, end }: ByteRange): ReadableStream<Uint8Array> {
  let cursor = start
  let isCancelled = false
  return new ReadableStream({
    async pull(controller) {
      const piece = await medium.readSlice(cursor, Math.min(cursor + MEDIA_STREAM_CHUNK_BYTES, end))
      if (isCancelled) return
      if (!piece.ok) throw new Error(`Playback media stream interrupted: ${piece.code}`)
      cursor += piece.value.length
      controller.enqueue(piece.value)
      if (cursor >= end) controller.close()
    },
    cancel() {
      isCancelled = true
    },
  })
}

function serveMedium(request: Request, medium: PlaybackMedium, baseHeaders: Record<string, string>): Response {
  const { byteLength, mimeType } = medium
  const rangeHeader = request.headers.get('range')
  const range = rangeHeader === null ? { start: 0, end: byteLength } : parseByteRangeHeader(rangeHeader, byteLength)
  const headers = new Headers({ ...baseHeaders, 'accept-ranges': 'bytes' })
  if (range === null) {
    headers.set('content-range', `bytes */${byteLength}`)
    return new Response('Range not satisfiable', { status: 416, headers })
  }
  if (rangeHeader !== null) headers.set('content-range', `bytes ${range.start}-${range.end - 1}/${byteLength}`)
  headers.set('content-type', mimeType)
  headers.set('content-length', String(range.end - range.start))
  const body = request.method === 'HEAD' || byteLength === 0 ? null : createChunkedMediaStream(medium, range)
  return new Response(body, { status: rangeHeader === null ? 200 : 206, headers })
}

export function createRecordingMediaProtocolHandler(
  options: MediaProtocolOptions,
): (request: SchemeRequest) => Response {
  const { isTrustedRequester, resolvePlaybackToken, onSecurityViolation } = options

  return (request) => {
    const { initiatorOrigin: requester = '' } = request
    const isTrusted = isTrustedRequester(requester)
    const headers = buildBaseHeaders(isTrusted ? parseOriginKey(requester) : null)
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      return new Response('Method not allowed', { status: 405, headers: { ...headers, allow: 'GET, HEAD' } })
    }
    if (!isTrusted) {
      onSecurityViolation(['media-protocol-untrusted-referer'])
      return new Response('Forbidden', { status: 403, headers })
    }
    const { pathname } = new URL(request.url)
    if (hasTraversalSignal(pathname)) {
      onSecurityViolation(['media-protocol-path-traversal'])
      return new Response('Bad request', { status: 400, headers })
    }
    const medium = resolvePlaybackToken(pathname.slice(1))
    return medium ? serveMedium(request, medium, headers) : new Response('Not found', { status: 404, headers })
  }
}

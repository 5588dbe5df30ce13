/*
 * Answers `fetch` from one of three sources, chosen by the URL's scheme: the disk for `file`, a
 * registered handler for a scheme that `protocol` knows, and the runtime's global `fetch` for the
 * rest. A file becomes a streamed `Response`, so its body is read as the caller consumes it.
 */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import path from 'node:path'
import { Readable } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { assertReady } from '../app/readiness'
import { HostObject } from '../host-object'
import { protocol } from './protocol'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.map': 'application/json',
  '.wasm': 'application/wasm',
  '.txt': 'text/plain',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.pdf': 'application/pdf',
}

class Net extends HostObject {
  readonly online = true

  isOnline(): boolean {
    return true
  }

  /** A `fetch` that also supports files and custom schemes. */
  async fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    assertReady('net')
    const request = new Request(input, init)
    const scheme = new URL(request.url).protocol.slice(0, -1)
    if (scheme === 'file') return fetchFile(request.url)
    return protocol.isProtocolHandled(scheme) ? protocol.answer(request) : fetch(request)
  }
}

async function fetchFile(url: string): Promise<Response> {
  const file = fileURLToPath(url)
  // A failed `stat` and a directory end alike, in a rejection with a `TypeError`, which is also
  // how `fetch` reports a network failure.
  const found = await stat(file).catch(() => undefined)
  if (!found?.isFile()) throw new TypeError('net::ERR_FILE_NOT_FOUND')
  // Lower case makes `Logo.PNG` count as `.png`; an extension that the table lacks falls back to
  // plain bytes.
  const contentType = CONTENT_TYPES[path.extname(file).toLowerCase()] ?? 'application/octet-stream'
  return new Response(Readable.toWeb(createReadStream(file)) as ReadableStream, {
    headers: { 'content-type': contentType, 'content-length': String(found.size) },
  })
}

export const net = new Net()

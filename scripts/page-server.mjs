// Serves the built pages on loopback, as a development server would: addresses without a file's ending are routes.
import { readFile } from 'node:fs/promises'
import http from 'node:http'
import path from 'node:path'

const TYPES = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.mjs': 'text/javascript',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** Answers with the port that it took. */
export function servePages(folder, wantedPort = 0) {
  const server = http.createServer(async (request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost')
    const name = path.extname(pathname) === '' ? 'index.html' : path.posix.normalize(pathname)
    const content = await readFile(path.join(folder, name)).catch(() => null)
    if (content === null) {
      response.writeHead(404).end('Not found')
      return
    }
    const isHashed = name.startsWith('/assets/') && /-[\w-]{8}\./.test(name)
    response.writeHead(200, {
      'content-type': TYPES[path.extname(name)] ?? 'application/octet-stream',
      // As in a packaged build: a foreign page in a frame of ours gets no device in our name.
      'permissions-policy': 'camera=(self), microphone=(self)',
      'cache-control': isHashed ? 'max-age=31536000, immutable' : 'no-cache',
    })
    response.end(content)
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(wantedPort, '127.0.0.1', () => {
      server.unref()
      resolve(server.address().port)
    })
  })
}

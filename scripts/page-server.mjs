// Serves the built pages on loopback, as a development server would. A URL without a file extension is a route.
import { readFile } from 'node:fs/promises'
import http from 'node:http'
import path from 'node:path'
import { createContentSecurityPolicy } from '../main/app/content-security-policy.mjs'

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
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** Answers a request for a page or one of its files, as they lie in the folder of the page build. */
export async function servePage(folder, request, response) {
  const pathname = path.posix.normalize(`/${request.url.split('?', 1)[0]}`)
  const name = path.extname(pathname) === '' ? 'index.html' : pathname
  const content = await readFile(path.join(folder, name)).catch(() => null)
  if (content === null) {
    response.writeHead(404).end('Not found')
    return
  }
  const isHashed = name.startsWith('/assets/') && /-[\w-]{8}\./.test(name)
  response.writeHead(200, {
    'content-type': TYPES[path.extname(name)] ?? 'application/octet-stream',
    // As in a packaged build: an embedded foreign page cannot use a device in our name.
    'permissions-policy': 'camera=(self), microphone=(self)',
    'cache-control': isHashed ? 'max-age=31536000, immutable' : 'no-cache',
    'x-content-type-options': 'nosniff',
    ...(name.endsWith('.html') && { 'content-security-policy': createContentSecurityPolicy(String(content)) }),
  })
  response.end(content)
}

/** Returns the port that it listens on. */
export function servePages(folder) {
  const server = http.createServer((request, response) => {
    servePage(folder, request, response).catch(() => response.destroy())
  })
  return new Promise((resolve, reject) => {
    server.on('error', reject)
    server.listen(0, '127.0.0.1', () => {
      server.unref()
      resolve(server.address().port)
    })
  })
}

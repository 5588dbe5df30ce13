import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { net, protocol } from 'electron'
import type { MainLogger } from '#main/lib/logger'
import { APP_PROTOCOL, APP_PROTOCOL_HOST, RECORDING_MEDIA_HOST } from '#shared/identity/app-protocol'
import { createContentSecurityPolicy } from './content-security-policy.mjs'

const RENDERER_DIR = 'dist-desktop-renderer'

/** Must run before the app is ready: schemes cannot be registered later. */
export function registerAppSchemes(): void {
  const privileges = {
    standard: true,
    secure: true,
    supportFetchAPI: true,
    allowServiceWorkers: true,
    corsEnabled: true,
    stream: true,
    // Or the pages' code would be compiled anew at every start.
    codeCache: true,
  }
  protocol.registerSchemesAsPrivileged([{ scheme: APP_PROTOCOL, privileges }])
}

export type RendererFileResolution =
  | { readonly type: 'file'; readonly path: string }
  | { readonly type: 'not_found'; readonly path: string }
  | { readonly type: 'invalid_host'; readonly host: string }
  | { readonly type: 'decode_error' | 'path_traversal'; readonly pathname: string }

export interface RendererFileResolverOptions {
  readonly rendererDir: string
  readonly indexPath: string
  readonly appHost: string
  exists(file: string): boolean
}

/** Resolves a page URL to a file. A URL without a file extension is a route and gets the index. */
export function createRendererFileResolver(options: RendererFileResolverOptions) {
  const { rendererDir, indexPath, appHost, exists } = options
  const toResult = (file: string): RendererFileResolution =>
    exists(file) ? { type: 'file', path: file } : { type: 'not_found', path: file }

  return (url: URL): RendererFileResolution => {
    if (url.host !== appHost) return { type: 'invalid_host', host: url.host }
    let pathname: string
    try {
      pathname = decodeURIComponent(url.pathname)
    } catch {
      return { type: 'decode_error', pathname: url.pathname }
    }
    const file = path.resolve(rendererDir, `.${pathname}`)
    const relative = path.relative(rendererDir, file)
    if (relative.startsWith('..') || path.isAbsolute(relative)) return { type: 'path_traversal', pathname }
    return toResult(path.extname(file) === '' ? indexPath : file)
  }
}

// A polyfill: pages need random ids before anything else runs.
const RANDOM_UUID_SCRIPT = `<script>
if (globalThis.crypto && !crypto.randomUUID) crypto.randomUUID = () => {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6] & 15) | 64
  bytes[8] = (bytes[8] & 63) | 128
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20)].join('-')
}
</script>`

const INDEX_HEADERS = {
  'content-type': 'text/html; charset=utf-8',
  // The system prompts for a device on behalf of the top page, so frames must not be allowed to request one.
  'permissions-policy': 'camera=(self), microphone=(self)',
}

const answer = (status: number, text: string) => new Response(text, { status })

export interface AppProtocolHandlerOptions {
  readonly isDev: boolean
  readonly mediaHost: string
  readonly indexPath: string
  handleMediaRequest(request: Request): Promise<Response>
  resolveRendererFile(url: URL): RendererFileResolution
  readIndexHtml(): Promise<string>
  fetchFile(file: string): Promise<Response>
  onBlockedRequest(type: 'decode_error' | 'path_traversal', url: string): void
}

export function createAppProtocolHandler(options: AppProtocolHandlerOptions): (request: Request) => Promise<Response> {
  let index: Promise<string> | undefined

  async function readIndex(): Promise<string> {
    try {
      return (await options.readIndexHtml()).replace('<head>', `<head>${RANDOM_UUID_SCRIPT}`)
    } catch (error) {
      // The next request reads it again.
      index = undefined
      throw error
    }
  }

  async function serveIndex(): Promise<Response> {
    index ??= readIndex()
    const html = await index
    const headers = { ...INDEX_HEADERS, 'content-security-policy': createContentSecurityPolicy(html) }
    return new Response(html, { headers })
  }

  return async (request) => {
    if (!URL.canParse(request.url)) return answer(400, 'Bad request')
    const url = new URL(request.url)
    if (url.host === options.mediaHost) return options.handleMediaRequest(request)
    // In development the pages come from a server of their own.
    if (options.isDev) return answer(404, 'Not found')

    const resolution = options.resolveRendererFile(url)
    switch (resolution.type) {
      case 'file':
        return resolution.path === options.indexPath ? serveIndex() : options.fetchFile(resolution.path)
      case 'decode_error':
      case 'path_traversal':
        options.onBlockedRequest(resolution.type, request.url)
        return answer(400, 'Bad request')
      default:
        return answer(404, 'Not found')
    }
  }
}

/** Handles requests on the application's own scheme; recorded audio is delegated to the media handler. */
export function registerAppProtocol(options: {
  readonly appPath: string
  readonly isDev: boolean
  readonly log: MainLogger
  readonly handleMediaRequest: (request: Request) => Promise<Response>
}): void {
  const rendererDir = path.join(options.appPath, RENDERER_DIR)
  const indexPath = path.join(rendererDir, 'index.html')
  const handler = createAppProtocolHandler({
    isDev: options.isDev,
    mediaHost: RECORDING_MEDIA_HOST,
    indexPath,
    handleMediaRequest: options.handleMediaRequest,
    resolveRendererFile: createRendererFileResolver({
      rendererDir,
      indexPath,
      appHost: APP_PROTOCOL_HOST,
      exists: existsSync,
    }),
    readIndexHtml: () => readFile(indexPath, 'utf8'),
    fetchFile: (file) => net.fetch(pathToFileURL(file).href),
    onBlockedRequest: (type, url) => options.log.warn('protocol', `Blocked ${type} request`, { url }),
  })
  protocol.handle(APP_PROTOCOL, handler)
}

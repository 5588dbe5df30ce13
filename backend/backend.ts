import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { servePage } from '../scripts/page-server.mjs'
import { createAccountStore } from './account/account-store'
import type { RunningArea } from './area'
import { AREAS } from './areas'
import { createCallLog } from './control/call-log'
import { createControl } from './control/control'
import { createRules } from './control/rules'
import { serveControl } from './control/serve-control'
import { loadCertificate } from './devices/certificate'
import { createFileStore } from './files/file-store'
import { serveFile } from './files/serve-file'
import { createCallRoutes } from './http/call-routes'
import { createCallServer } from './http/serve-call'
import { createSocketHub } from './socket/socket-hub'
import { createRecogniser } from './speech/recogniser'
import { MAX_AUDIO_FILE_MIB } from './web/app-config'
import { serveDesktopOAuth } from './web/desktop-oauth'
import { serveUpdateFeed, UPDATE_FEED_PATH } from './web/update-feed'

export interface BackendOptions {
  readonly port: number
  readonly dataFolder?: string | undefined
  readonly recogniser: string | null
  /** The page build, which is then served at the backend's own origin. */
  readonly pageFolder?: string
  /** Runs what users have scheduled when its time comes. Tests would see that at some hours of the day. */
  readonly isTicking?: boolean
}

export interface Backend {
  readonly url: string
  /** The file of the certificate with which firmware packages are served. */
  readonly certificate: string
  close(): Promise<void>
}

const TICK_MS = 30_000
const API_PATH = '/tessaloom/api'
const SOCKET_PATH = '/tessaloom/websocket'

const CORS_HEADERS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, HEAD, POST, OPTIONS',
  'access-control-allow-headers':
    'accept, content-type, range, x-access-token, x-app-version, x-browser, x-build-version, x-bundle-id, x-client-id, ' +
    'x-client-schema, x-language, x-os, x-os-version, x-platform, x-timezone',
  'access-control-expose-headers': 'accept-ranges, content-length, content-range',
  'access-control-max-age': '600',
}

export async function startBackend(options: BackendOptions): Promise<Backend> {
  const { port, dataFolder, recogniser, pageFolder, isTicking = false } = options
  // Uploads have no time limit.
  const http = createServer({ requestTimeout: 0 }, (request, response) => {
    serve(request, response).catch((error) => {
      console.error(error)
      response.destroy()
    })
  })
  const origin = () => `http://127.0.0.1:${(http.address() as AddressInfo).port}`

  const store = createAccountStore({
    folder: dataFolder,
    createAccountData: (name) => Object.assign({}, ...AREAS.map((area) => area.emptyData?.(name))),
    seed(account) {
      for (const area of areas) area.seed?.(account)
    },
  })
  const routes = createCallRoutes()
  const files = createFileStore({ store, origin })
  const rules = createRules()
  const log = createCallLog()
  const sockets = createSocketHub({ store })
  const startRecognition = recogniser === null ? null : createRecogniser(recogniser)
  const certificate = loadCertificate(store.folder)
  const services = { routes, store, files, sockets, rules, log, certificate, startRecognition }
  const areas: RunningArea[] = AREAS.map((area) => area.start(services) ?? {})

  const outsideServices = new Map(areas.flatMap((area) => Object.entries(area.outside ?? {})))

  const serveCall = createCallServer({ routes, store, rules, log, maxFileBytes: MAX_AUDIO_FILE_MIB * 1024 ** 2 })
  const control = createControl(services, areas)

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = readUrl(origin() + request.url)
    if (url === null) {
      response.writeHead(400).end()
      return
    }
    if (url.pathname === '/control') return serveControl(control, request, response)
    for (const [name, value] of Object.entries(CORS_HEADERS)) response.setHeader(name, value)
    if (request.method === 'OPTIONS') {
      response.writeHead(204).end()
    } else if (url.pathname.startsWith(`${API_PATH}/`)) {
      await serveCall({ request, response, url, path: url.pathname.slice(API_PATH.length) })
    } else if (url.pathname.startsWith('/files/')) {
      const effect = rules.take({ account: files.ownerOf(url)?.name ?? null, method: 'GET', path: '<file>' })
      await serveFile(files, { request, response, url, effect })
    } else if (url.pathname === UPDATE_FEED_PATH) {
      await serveUpdateFeed(response, rules.take({ account: null, method: 'GET', path: UPDATE_FEED_PATH }))
    } else if (url.pathname === '/auth/desktopOAuth') {
      serveDesktopOAuth(response, url)
    } else {
      const outside = /^\/outside\/([^/]+)/.exec(url.pathname)
      const serveOutside = outside && outsideServices.get(outside[1] ?? '')
      const isPage = pageFolder !== undefined && (request.method === 'GET' || request.method === 'HEAD')
      if (serveOutside) await serveOutside(request, response, url)
      else if (isPage && outside === null) await servePage(pageFolder, request, response)
      else response.writeHead(404).end()
    }
  }

  sockets.listen(http, SOCKET_PATH)
  await new Promise<void>((resolve, reject) => {
    http.once('error', reject)
    http.listen(port, '127.0.0.1', resolve)
  }).catch((error) => {
    store.close()
    throw error
  })

  function tick(): void {
    for (const area of areas) area.tick?.()
  }
  const clock = isTicking ? setInterval(tick, TICK_MS) : undefined
  return {
    url: origin(),
    certificate: certificate.file,
    close: async () => {
      clearInterval(clock)
      await Promise.all(areas.map((area) => area.close?.()))
      sockets.close()
      http.closeAllConnections()
      await new Promise((resolve) => http.close(resolve))
      store.close()
    },
  }
}

/** Returns null for an invalid URL or a path that cannot be decoded. */
function readUrl(text: string): URL | null {
  try {
    const url = new URL(text)
    decodeURIComponent(url.pathname)
    return url
  } catch {
    return null
  }
}

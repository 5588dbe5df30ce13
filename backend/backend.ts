import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { servePage } from '../scripts/page-server.mjs'
import { createAccountStore } from './account/account-store'
import { createSignInCodes } from './account/sign-in-codes'
import type { RunningArea } from './area'
import { AREAS } from './areas'
import { adoptExternalEvents } from './calendar/external/adopt-external'
import { createCallLog } from './control/call-log'
import { createControl } from './control/control'
import { createRules } from './control/rules'
import { serveControl } from './control/serve-control'
import { loadCertificate } from './devices/certificate'
import { createFileStore } from './files/file-store'
import { serveFile } from './files/serve-file'
import { createCallRoutes } from './http/call-routes'
import { createGuard } from './http/guard'
import { createCallServer } from './http/serve-call'
import { createLanguageModel } from './model/language-model'
import type { ModelChoice } from './model/model-choice'
import { createNoteSearch } from './notes/note-search'
import { addFirstNotes } from './notes/seed/first-notes'
import { isSampleAccount } from './outside-services/without-services'
import { announceChanges } from './socket/announce-changes'
import { createSocketHub } from './socket/socket-hub'
import { provideModel } from './speech/published-model'
import { createSpeech } from './speech/speech'
import { moveAccounts } from './store/move-accounts'
import { MAX_AUDIO_FILE_MIB } from './web/app-config'
import { serveDesktopOAuth } from './web/desktop-oauth'
import { serveUpdateFeed, UPDATE_FEED_PATH } from './web/update-feed'

export interface BackendOptions {
  /** 0 picks a free one. */
  readonly port: number
  /** Tried in turn where that one is taken. */
  readonly otherPorts?: readonly number[]
  readonly dataFolder?: string | undefined
  /** A folder of an earlier version, whose accounts move into the data folder. */
  readonly formerFolder?: string | undefined
  /** A program that recognises speech where there is no model. */
  readonly recogniser: string | null
  readonly speechModel?: {
    /** The built process that runs it. */
    readonly program: string
    /** Null for the published one, which is fetched if need be. */
    readonly folder: string | null
  }
  /** Null for none. By default an open server plays one by simple rules. */
  readonly languageModel?: ModelChoice | null
  /** The built program that reads the text of attached files. */
  readonly fileReader?: string
  /** The page build, which is then served at the backend's own origin. */
  readonly pageFolder?: string
  /** Runs what users have scheduled, and sends reminders, when their time comes. Tests would see that at some hours of the day. */
  readonly isTicking?: boolean
  /**
   * Closes the server to everybody but the machine's user, for notes that are somebody's own: there is no control, no
   * token that one can guess, and no answer for web pages of another origin than this one, which is the application's.
   */
  readonly closedTo?: string | undefined
  /** Lets everybody sign in anew. */
  readonly endsSessions?: boolean
}

export interface Backend {
  readonly url: string
  /** The file of the certificate with which firmware packages are served. */
  readonly certificate: string
  isConnected(): Promise<boolean>
  close(): Promise<void>
}

const TICK_MS = 30_000
const API_PATH = '/tessaloom/api'
const SOCKET_PATH = '/tessaloom/websocket'

/** For a closed server, whose strangers could otherwise use up the memory with connections. */
const MAX_CONNECTIONS = 1000

const CORS_HEADERS = {
  'access-control-allow-methods': 'GET, HEAD, POST, OPTIONS',
  'access-control-allow-headers':
    'accept, content-type, range, x-access-token, x-app-version, x-browser, x-build-version, x-bundle-id, x-client-id, ' +
    'x-client-schema, x-language, x-os, x-os-version, x-platform, x-timezone',
  'access-control-expose-headers': 'accept-ranges, content-length, content-range',
  'access-control-max-age': '600',
}

export async function startBackend(options: BackendOptions): Promise<Backend> {
  const {
    port,
    otherPorts = [],
    dataFolder,
    formerFolder,
    recogniser,
    speechModel,
    languageModel = null,
    fileReader,
    pageFolder,
    isTicking = false,
    closedTo,
    endsSessions = false,
  } = options
  const isClosed = closedTo !== undefined
  /** Whether this server plays the services of other companies for the account. */
  const hasSampleWorld = (name: string) => !isClosed || isSampleAccount(name)
  // Uploads have no time limit.
  const http = createServer({ requestTimeout: 0 }, (request, response) => {
    serve(request, response).catch((error) => {
      console.error(error)
      response.destroy()
    })
  })
  if (isClosed) http.maxConnections = MAX_CONNECTIONS
  const origin = () => `http://127.0.0.1:${(http.address() as AddressInfo).port}`
  const isAllowed = isClosed ? createGuard({ origin, pageOrigin: closedTo }) : () => true

  const store = createAccountStore({
    folder: dataFolder,
    hasDeveloperTokens: !isClosed,
    createAccountData: (name) => Object.assign({}, ...AREAS.map((area) => area.emptyData?.(name))),
    seed(account, locale) {
      if (!hasSampleWorld(account.name)) addFirstNotes(account, locale)
      else for (const area of areas) area.seed?.(account)
    },
  })
  if (formerFolder !== undefined) for (const line of moveAccounts(formerFolder, store)) console.error(line)
  if (endsSessions) store.endSessions()
  const routes = createCallRoutes()
  const files = createFileStore({ store, origin, isOwnDisk: isClosed })
  const rules = createRules()
  const log = createCallLog({ isClosed })
  const sockets = createSocketHub({ store, isAllowed, isClosed })
  const speech = createSpeech({ program: recogniser, residentProgram: speechModel?.program })
  const model = languageModel === null && !isClosed ? null : createLanguageModel(languageModel)
  const certificate = loadCertificate(store.folder)
  const isKnown = (name: string) => [...store.all()].some((account) => account.name === name)
  const signInCodes = isClosed ? createSignInCodes({ isKnown, print: console.error }) : null
  const services = {
    routes,
    store,
    files,
    sockets,
    rules,
    log,
    certificate,
    isClosed,
    signInCodes,
    speech,
    model,
    searchNotesOf: createNoteSearch({ store }),
    fileReader,
  }
  const areas: RunningArea[] = AREAS.map((area) => area.start(services) ?? {})
  // Earlier versions linked an invented calendar to every account.
  for (const account of store.all()) if (!hasSampleWorld(account.name)) adoptExternalEvents(account)
  store.save()
  announceChanges({ store, sockets })

  const outsideServices = new Map(areas.flatMap((area) => Object.entries(area.outside ?? {})))

  const maxFileBytes = MAX_AUDIO_FILE_MIB * 1024 ** 2
  const serveCall = createCallServer({ hasSampleWorld, routes, store, rules, log, maxFileBytes, isClosed })
  const control = isClosed ? null : createControl(services, areas)

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!isAllowed(request)) {
      response.writeHead(403).end()
      return
    }
    const url = readUrl(origin() + request.url)
    if (url === null) {
      response.writeHead(400).end()
      return
    }
    if (control !== null && url.pathname === '/control') return serveControl(control, request, response)
    response.setHeader('access-control-allow-origin', closedTo ?? '*')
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
      serveDesktopOAuth(request, response, url, signInCodes)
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
  await listenAtFirstFree(http, [port, ...otherPorts]).catch((error) => {
    store.close()
    throw error
  })

  function tick(): void {
    // Node looks up the system's time zone anew, which changes when the user travels.
    if (process.env.TZ === undefined) delete process.env.TZ
    for (const area of areas) {
      try {
        area.tick?.()
      } catch (error) {
        // The others still have their turn.
        console.error(error)
      }
    }
  }
  const ending = new AbortController()
  if (model !== null) void model.describe().then((line) => ending.signal.aborted || console.error(line))
  if (speechModel?.folder) speech.loadModel(speechModel.folder)
  else if (speechModel !== undefined) void provideModel({ speech, signal: ending.signal })
  const clock = isTicking ? setInterval(tick, TICK_MS) : undefined
  return {
    url: origin(),
    certificate: certificate.file,
    isConnected: () => new Promise((resolve) => http.getConnections((_, count) => resolve(count > 0))),
    close: async () => {
      clearInterval(clock)
      ending.abort()
      await Promise.all(areas.map((area) => area.close?.()))
      sockets.close()
      http.closeAllConnections()
      await new Promise((resolve) => http.close(resolve))
      store.close()
    },
  }
}

async function listenAtFirstFree(http: Server, ports: readonly number[]): Promise<void> {
  for (const port of ports) {
    const failure = await new Promise<NodeJS.ErrnoException | null>((resolve) => {
      http.once('error', resolve)
      http.listen(port, '127.0.0.1', () => {
        http.off('error', resolve)
        resolve(null)
      })
    })
    if (failure === null) return
    if (failure.code !== 'EADDRINUSE' || port === ports.at(-1)) throw failure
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

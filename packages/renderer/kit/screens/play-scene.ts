import { isAppLocale } from '#shared/identity/app-locale'
import { channelKinds } from '#shared/ipc/channels'
import { installFakeBridge } from '#shared/ipc/fake-bridge'
import { API_URL, FILES_URL, FRAME, NOW } from './frame'
import type { BackendAnswer, Scene, ScreenState } from './scene'
import { KIT_SCREENS } from './screens'

type Outcome = 'answered' | 'unanswered' | 'refused'

const VAULT_OPERATIONS = Object.entries(channelKinds.recordingVault).map(([name, kind]) =>
  kind === 'push' ? `on${name.charAt(0).toUpperCase()}${name.slice(1)}` : name,
)

const never = new Promise<never>(() => {})

/** Makes this page one of the real screens in one state, before the application starts in it. */
function playScene(query: URLSearchParams): void {
  const name = query.get('screen') ?? ''
  const state = (query.get('state') ?? 'full') as ScreenState
  const locale = query.get('locale')
  const theme = query.get('theme') ?? 'light'
  const screen = KIT_SCREENS[name]
  if (screen === undefined) throw new Error(`The kit has no screen "${name}"`)
  const outcome = screen[state] ? 'answered' : state === 'loading' ? 'unanswered' : 'refused'
  const scene = screen[state] ?? screen.full

  setClock(NOW)
  keepNothing()
  installBackend(scene, outcome)
  installFakeBridge({
    answers: {
      ...FRAME.core,
      // Each scene is an account of its own, because drafts and recordings are stored by account.
      'auth.get': { success: true, data: `${name}-${state}` },
      ...Object.fromEntries(
        Object.entries(scene.core ?? {}).map(([request, given]) => [request, reply(given, outcome)]),
      ),
    },
    locale: isAppLocale(locale) ? locale : 'en',
    env: { apiBaseUrl: API_URL, labsFeatures: { ring: true, directOutput: false } },
    operations: { recordingVault: VAULT_OPERATIONS },
  })
  localStorage.setItem('theme', theme)
  document.documentElement.classList.add(theme)
  document.documentElement.dataset.material = 'css'
  history.replaceState(null, '', screen.route)
  if (screen.press !== undefined) pressOnce(screen.press)
}

function reply(given: unknown, outcome: Outcome): unknown {
  if (outcome === 'answered') return given
  if (outcome === 'unanswered') return never
  const error = { code: 'UNAVAILABLE', message: 'The kit refuses this', retryable: false }
  return { success: false, error, ok: false, code: 'io-failed' }
}

/** The clock starts at the moment for which the literals are written. */
function setClock(start: string): void {
  const RealDate = Date
  const shift = RealDate.parse(start) - RealDate.now()
  const now = () => RealDate.now() + shift
  globalThis.Date = new Proxy(RealDate, {
    construct: (target, args, newTarget) => Reflect.construct(target, args.length === 0 ? [now()] : args, newTarget),
    get: (target, key) => (key === 'now' ? now : Reflect.get(target, key)),
  })
}

/** Scenes that are shown side by side would else follow each other's sign-in, theme and column widths. */
function keepNothing(): void {
  for (const name of ['localStorage', 'sessionStorage']) {
    const items = new Map<string, string>()
    const storage: Storage = {
      getItem: (key) => items.get(key) ?? null,
      setItem: (key, text) => void items.set(key, text),
      removeItem: (key) => void items.delete(key),
      key: (index) => [...items.keys()][index] ?? null,
      clear: () => items.clear(),
      get length() {
        return items.size
      },
    }
    Object.defineProperty(globalThis, name, { value: storage })
  }
}

function findAnswer({ backend = [] }: Scene, method: string, path: string): BackendAnswer | undefined {
  return backend.find(
    ({ call }) => call.method === method && new RegExp(`^${call.path.replace(/\{\w+\}/g, '[^/]+')}$`).test(path),
  )
}

function installBackend(scene: Scene, outcome: Outcome): void {
  const realFetch = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    const url = input instanceof Request ? input.url : String(input)
    if (url.startsWith(FILES_URL)) return scene.fileText === null ? never : serveFile(scene.fileText)
    if (!url.startsWith(API_URL)) return realFetch(input, init)
    const method = init?.method ?? 'GET'
    const [path = ''] = url.slice(API_URL.length).split('?')
    const own = findAnswer(scene, method, path)
    if (own !== undefined && outcome === 'unanswered') return never
    if (own !== undefined && outcome === 'refused') return new Response('{}', { status: 400 })
    const answer = own ?? findAnswer(FRAME, method, path)
    if (answer === undefined) console.error(`The kit has no answer to ${method} ${path}`)
    return Response.json({ code: 0, data: answer?.data ?? null })
  }
  // Nothing changes in a scene, so the connection that tells of changes never opens.
  globalThis.WebSocket = class extends EventTarget {
    readonly readyState = 0
    close(): void {}
    send(): void {}
  } as unknown as typeof WebSocket
}

const serveFile = (text: string | undefined) => new Response(text, { status: text === undefined ? 404 : 200 })

function pressOnce(selector: string): void {
  const observer = new MutationObserver(() => {
    const control = document.querySelector<HTMLElement>(selector)
    if (control === null) return
    observer.disconnect()
    control.click()
  })
  observer.observe(document, { childList: true, subtree: true })
}

playScene(new URLSearchParams(location.search))

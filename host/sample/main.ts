// A small application that exercises every channel between core, page and utility process.
import path from 'node:path'
import * as electron from 'electron'

const { app, BrowserWindow, ipcMain, MessageChannelMain, protocol, session, utilityProcess } = electron

const SCHEME = 'sample'
/**
 * The byte at offset n is n % 256, so content shows its position: offset 255 holds 255, offset 256
 * holds 0 and the last one, 999, holds 231.
 */
const SOUND = Buffer.from(Array.from({ length: 1000 }, (_, index) => index % 256))
const PAGES: Record<string, string> = {
  '/': `<!doctype html><title>Sample</title>
    <script>firstScriptSaw = bridge.start</script>
    <iframe id="frame" src="/frame"></iframe><a id="outside" href="https://example.invalid/">outside</a>`,
  '/drag': `<!doctype html><title>Drag area</title>
    <style>
      body * { position: absolute; top: 0; left: 0; width: 100px; height: 30px }
      button { app-region: no-drag; z-index: 1 }
    </style>
    <button>before</button><div style="width: 200px; app-region: drag"></div>
    <button style="left: 100px">after</button><button style="left: 200px">beside</button>
    <script>clicks = []; onclick = ({ target }) => clicks.push(target.textContent)</script>`,
  '/overlay': `<!doctype html><title>Overlay</title>
    <style>body { margin: 0 } div { width: 150px; height: 100px; background: #222 }</style><div></div>
    <script>
      clicks = 0
      moves = []
      onclick = () => { clicks++ }
      onmousemove = ({ clientX, clientY }) => moves.push(clientX + ',' + clientY)
    </script>`,
}

// Electron accepts privileges only before the application is ready, so this cannot move into
// start.
protocol.registerSchemesAsPrivileged([
  { scheme: SCHEME, privileges: { standard: true, secure: true, supportFetchAPI: true, stream: true } },
])

/** The names of the calls that did not throw, although the application was not ready. */
const acceptedEarly = Object.entries({
  screen: () => electron.screen.getAllDisplays(),
  session: () => session.defaultSession,
  protocol: () => protocol.handle('early', answerScheme),
  window: () => new BrowserWindow(),
  tray: () => new electron.Tray(''),
  utilityProcess: () => utilityProcess.fork('early.js'),
}).flatMap(([name, call]) => {
  // Each call has its own try, so one that throws does not keep the later ones from being tested.
  try {
    call()
    return [name]
  } catch {
    return []
  }
})

/** Who has asked for which sound. */
const listeners: [pathname: string, initiatorOrigin: unknown][] = []

function answerScheme(request: Request): Response {
  const { hostname, pathname } = new URL(request.url)
  // The Request type does not declare this property, hence Reflect.get, which gives undefined
  // where it is absent.
  if (hostname === 'sound') listeners.push([pathname, Reflect.get(request, 'initiatorOrigin')])
  if (hostname === 'app') {
    return new Response(PAGES[pathname] ?? 'Another page', { headers: { 'content-type': 'text/html' } })
  }
  // "bytes=10-19" gives from "10" and to "19", both inclusive, so the slice is subarray(10, 20)
  // and content-range says "bytes 10-19/1000". Without a match the defaults 0 and 999 serve the
  // whole sound.
  const [, from = '0', to = String(SOUND.length - 1)] =
    /bytes=(\d+)-(\d+)/.exec(request.headers.get('range') ?? '') ?? []
  return new Response(SOUND.subarray(Number(from), Number(to) + 1), {
    status: 206,
    headers: {
      'access-control-allow-origin': `${SCHEME}://app`,
      'access-control-expose-headers': 'content-range',
      'content-range': `bytes ${from}-${to}/${SOUND.length}`,
    },
  })
}

/** Code that the test wants to run in the page or in the core. */
interface Order {
  id: number
  place: 'page' | 'core'
  code: string
}

/**
 * Everything that the page or the test may call is registered before loadURL, since the preload
 * script asks for "start-values" synchronously while the page loads. The ready message goes out
 * last, after the load has succeeded.
 */
async function start(): Promise<void> {
  protocol.handle(SCHEME, answerScheme)
  const window = new BrowserWindow({ webPreferences: { preload: path.join(__dirname, 'preload.js') } })
  const counter = utilityProcess.fork(path.join(__dirname, 'counter.js'))

  ipcMain.on('start-values', (event) => {
    // Setting returnValue is what answers sendSync; the page's script is blocked until then.
    event.returnValue = { frame: event.senderFrame?.url, isMain: event.senderFrame === event.sender.mainFrame }
  })
  ipcMain.handle('echo', (_, value) => value)
  ipcMain.handle('fail', () => {
    throw new TypeError('no')
  })
  ipcMain.on('open-port', (event) => {
    // One end goes to the utility process and the other to the page, so the two talk directly,
    // without a handler here.
    const { port1, port2 } = new MessageChannelMain()
    counter.postMessage('count', [port1])
    event.sender.postMessage('port', null, [port2])
  })

  const scope = { electron, app, BrowserWindow, window, session, MessageChannelMain, counter, acceptedEarly, listeners }
  process.on('message', async ({ id, place, code }: Order) => {
    // Page code is evaluated as an expression, while core code is a function body and needs
    // `return` to give a value. Object.keys and Object.values have the same order, so each
    // parameter name meets its own object.
    const run = () =>
      place === 'page'
        ? window.webContents.executeJavaScript(code)
        : new Function(...Object.keys(scope), code)(...Object.values(scope))
    // Running inside `then` turns a synchronous throw, even a syntax error from new Function, into
    // a rejection. Every settled order is thus answered under its id, with a value or an error
    // text.
    const outcome = await Promise.resolve()
      .then(run)
      .then(
        (value) => ({ value }),
        (error) => ({ error: String(error) }),
      )
    process.send?.({ id, ...outcome })
  })
  await window.loadURL(`${SCHEME}://app/`)
  process.send?.({ isReady: true })
}

// A second launch does not get the lock: it exits with 0, and the first process reports the last
// argument of that launch.
if (app.requestSingleInstanceLock()) {
  app.on('second-instance', (_, argv) => process.send?.({ secondLaunch: argv.at(-1) }))
  void app.whenReady().then(start)
} else {
  app.exit(0)
}

import { rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { createInterface } from 'node:readline'
import { queryObjects } from 'node:v8'
import { Menu } from '../desktop/menu'
import { HostEvent } from '../host-object'
import { ipcMain } from '../ipc/ipc-main'
import { answerCall, findTarget, listCalls, type RecordedCall, recorder } from './recorder'

/**
 * One line of JSON each way:
 *   {"command":"list"}                                                   all recorded calls
 *   {"command":"next","name":"dialog.showMessageBox","after":12}         the first such call after number 12, or wait for it
 *   {"command":"answer","number":13,"answer":{"response":1}}             answers a call that waits
 *   {"command":"trigger","target":"powerMonitor","event":"suspend","args":[]}
 *   {"command":"handlers"}                                               the channels on which a page can ask the core
 *   {"command":"functions"}                                              how many the core keeps alive, listeners among them
 *   {"command":"click","target":"menu","item":"View/Reload"}             or "Tray:1"; labels, or the item's id
 * Replies are {"result":...} or {"error":"..."}, in the order of the requests.
 */
interface ControlRequest {
  command: string
  name?: string
  after?: number
  number?: number
  answer?: unknown
  target?: string
  event?: string
  args?: unknown[]
  item?: string
}

/** Lets tests and other programs read recorded calls, reply to them and trigger events. */
export function serveControl(socketPath: string): void {
  rmSync(socketPath, { force: true })
  const server = createServer((socket) => {
    // A client that hangs up needs no reply.
    socket.on('error', () => {})
    serve(socket).catch(() => socket.destroy())
  })
  server.on('error', (error) => console.error(`host: the control socket failed: ${error.message}`))
  server.listen(socketPath)
  server.unref()
  process.on('exit', () => rmSync(socketPath, { force: true }))
}

async function serve(socket: Socket): Promise<void> {
  for await (const line of createInterface({ input: socket })) {
    const reply = await answer(line).then(
      (result) => ({ result: result ?? null }),
      (error: Error) => ({ error: error.message }),
    )
    if (socket.writable) socket.write(`${JSON.stringify(reply)}\n`)
  }
}

async function answer(line: string): Promise<unknown> {
  const request: ControlRequest = JSON.parse(line)
  switch (request.command) {
    case 'list':
      return listCalls()
    case 'next':
      return nextCall(request.name, request.after ?? 0)
    case 'answer':
      return answerCall(Number(request.number), request.answer)
    case 'trigger':
      return trigger(request)
    case 'handlers':
      return [...ipcMain.handlers.keys()]
    case 'functions':
      return queryObjects(Function)
    case 'click':
      return clickMenu(String(request.target), String(request.item))
    default:
      throw new Error(`Unknown command: ${request.command}`)
  }
}

function trigger({ target, event, args = [] }: ControlRequest): boolean {
  // An error is the one event that Electron emits without an event object.
  if (event === 'error') return findTarget(String(target)).emit('error', new Error(String(args[0])))
  return findTarget(String(target)).emit(String(event), new HostEvent(), ...args)
}

function clickMenu(target: string, item: string): void {
  const menu = target === 'menu' ? Menu.getApplicationMenu() : (findTarget(target) as { menu?: Menu }).menu
  const found = menu?.getMenuItemById(item) ?? menu?.findByLabels(item)
  if (!found) throw new Error(`No such menu item: ${item}`)
  found.click()
}

function nextCall(name: string | undefined, after: number): Promise<RecordedCall> {
  const isNext = (call: RecordedCall) => call.number > after && (name === undefined || call.name === name)
  const known = listCalls().find(isNext)
  if (known !== undefined) return Promise.resolve(known)
  return new Promise((resolve) => {
    recorder.on('call', function listener(call) {
      if (!isNext(call)) return
      recorder.off('call', listener)
      resolve(call)
    })
  })
}

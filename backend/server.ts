// The whole cloud on this machine, for one's own notes, for development and for tests; never part of a release.
//
//   node out/backend/server.js [--port N] [--data FOLDER] [--recogniser PROGRAM] [--tick]
//     [--closed ORIGIN [--former FOLDER]]
//
//   --port        0, the default, picks a free one
//   --data        keeps accounts and uploads in this folder; without it both go with the process
//   --recogniser  speaks the line protocol of helpers/macos-speech-transcriber; "none" recognises nothing. Without it the
//                 speech model is used, if there is one (TESSALOOM_SPEECH_MODEL, see README.md), or that helper
//   --tick        runs scheduled tasks and sends reminders when their time comes
//   --closed      keeps everybody out but the machine's user, as `npm start` does: see `closedTo` in backend.ts. The
//                 data folder then keeps the port, too, for every start without --port. If a server uses the folder
//                 already, its first line is repeated, and this one takes its place when it ends.
//   --former      the data folder of an earlier version, whose accounts move into the present one
//
// The first line on its standard output is {"url": its origin}. The API lies at /tessaloom/api below it, the websocket
// at /tessaloom/websocket, the test control (packages/shared/backend-api/control.ts) at /control. Everything else is the
// page build in its web form: open the origin in a browser.
// That line also names a "certificate" file, which a client of firmware packages needs in NODE_EXTRA_CA_CERTS.
// On an open server any access token "dev-<name>" is a session of the account <name>, and a sign-in by e-mail takes the
// code 0000.
import { existsSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { readOptions } from '../scripts/options.mjs'
import { type Backend, type BackendOptions, startBackend } from './backend'
import { type ClosedFolder, isClosedFolder, openClosedFolder } from './closed-folder'
import { takeModelChoice } from './model/model-choice'

const builtRecogniser = path.join(__dirname, '../resources/bin/macos-speech-transcriber')

const LOOK_MS = 500
/** Longer than a page waits before it connects again. */
const QUIET_MS = 10_000

const { values } = readOptions({
  port: { type: 'string', default: '0' },
  data: { type: 'string' },
  recogniser: { type: 'string' },
  tick: { type: 'boolean', default: false },
  closed: { type: 'string' },
  former: { type: 'string' },
})

const recogniser = values.recogniser ?? (existsSync(builtRecogniser) ? builtRecogniser : 'none')

/** Only a closed server fetches one by itself. */
function chooseModel(): BackendOptions['speechModel'] {
  const folder = process.env.TESSALOOM_SPEECH_MODEL || null
  if (values.recogniser !== undefined || folder === 'none') return undefined
  if (folder === null && values.closed === undefined) return undefined
  return { program: path.join(__dirname, 'recogniser.js'), folder }
}

const options: BackendOptions = {
  port: Number(values.port),
  dataFolder: values.data,
  recogniser: recogniser === 'none' ? null : recogniser,
  speechModel: chooseModel(),
  languageModel: takeModelChoice(process.env, { isClosed: values.closed !== undefined }),
  fileReader: path.join(__dirname, 'file-reader.js'),
  isTicking: values.tick,
  pageFolder: path.join(__dirname, '../dist-desktop-renderer'),
}

function announcementOf({ url, certificate }: Backend): string {
  return JSON.stringify({ url, certificate })
}

function closeOnSignal(close: () => Promise<void>): void {
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.once(signal, () => void close())
}

async function startOpen(): Promise<string> {
  if (values.data !== undefined && isClosedFolder(values.data)) {
    throw new Error(`${values.data} holds the notes of "npm start", and this server would let everybody read them`)
  }
  const backend = await startBackend(options)
  closeOnSignal(backend.close)
  return announcementOf(backend)
}

/** The launcher was killed. The application still saves then, and must not meet another program at this address. */
async function waitForApplication({ isConnected }: Backend): Promise<void> {
  for (let quietMs = 0; quietMs < QUIET_MS; quietMs += LOOK_MS) {
    await sleep(LOOK_MS)
    if (await isConnected()) quietMs = 0
  }
}

async function startClosed(dataFolder: string, closedTo: string): Promise<string> {
  let folder = openClosedFolder(dataFolder)
  for (let waitedMs = 0; folder === null; waitedMs += LOOK_MS) {
    if (waitedMs > 2 * QUIET_MS) throw new Error(`another one still uses ${dataFolder}. Try again in a moment.`)
    await sleep(LOOK_MS)
    folder = openClosedFolder(dataFolder)
  }
  if (typeof folder === 'string') {
    console.error('tessaLoom is running already. Its window comes to the front. To use a newer version, quit it first.')
    succeed(folder, dataFolder, closedTo).catch(fail)
    return folder
  }
  return serveFolder(folder, dataFolder, closedTo, options.port === 0 ? folder.ports : [options.port])
}

/** The other server may be about to end, and this start's application then stays without one. */
async function succeed(announcement: string, dataFolder: string, closedTo: string): Promise<void> {
  let folder: ReturnType<typeof openClosedFolder>
  do {
    await sleep(LOOK_MS)
    folder = openClosedFolder(dataFolder)
  } while (folder === null || typeof folder === 'string')
  await serveFolder(folder, dataFolder, closedTo, [Number(new URL(JSON.parse(announcement).url).port)])
}

async function serveFolder(
  folder: ClosedFolder,
  dataFolder: string,
  closedTo: string,
  [port = 0, ...otherPorts]: readonly number[],
): Promise<string> {
  const backend = await startBackend({
    ...options,
    port,
    otherPorts,
    dataFolder,
    formerFolder: values.former,
    closedTo,
    endsSessions: folder.mayHaveLeaked,
  })
  if (folder.mayHaveLeaked) console.error('The local server was ended before tessaLoom, so please sign in again.')
  closeOnSignal(async () => {
    if (process.connected === false) {
      folder.leave()
      await waitForApplication(backend)
    }
    await backend.close()
    folder.release()
  })
  const usedPort = Number(new URL(backend.url).port)
  if (folder.keptPort !== null && usedPort !== folder.keptPort) {
    console.error(`Another program uses port ${folder.keptPort}, so tessaLoom uses port ${usedPort} this time.`)
  }
  folder.announce(announcementOf(backend), usedPort)
  return announcementOf(backend)
}

async function main(): Promise<void> {
  if (values.closed === undefined) console.log(await startOpen())
  else if (values.data === undefined) throw new Error('A closed server needs a data folder')
  else console.log(await startClosed(values.data, values.closed))
}

function fail(error: Error): void {
  console.error(`The local server cannot start: ${error.message}`)
  process.exit(1)
}

main().catch(fail)

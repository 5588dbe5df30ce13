// The whole cloud on this machine, for development and for tests; never part of a release.
//
//   node out/backend/server.js [--port N] [--data FOLDER] [--recogniser PROGRAM] [--tick]
//
//   --port        0, the default, picks a free one
//   --data        keeps accounts and uploads in this folder; without it both go with the process
//   --recogniser  speaks the line protocol of helpers/macos-speech-transcriber, which is the default where it is built;
//                 "none" answers dictations with the count of the bytes that arrived
//   --tick        runs scheduled tasks when their time comes
//
// The first line on its standard output is {"url": its origin}. The API lies at /tessaloom/api below it, the websocket
// at /tessaloom/websocket, the test control (packages/shared/backend-api/control.ts) at /control. Everything else is the
// page build in its web form: open the origin in a browser.
// That line also names a "certificate" file, which a client of firmware packages needs in NODE_EXTRA_CA_CERTS.
// Any access token "dev-<name>" is a session of the account <name>; a sign-in by e-mail takes the code 0000.
import { existsSync } from 'node:fs'
import path from 'node:path'
import { parseArgs } from 'node:util'
import { startBackend } from './backend'

const builtRecogniser = path.join(__dirname, '../resources/bin/macos-speech-transcriber')

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '0' },
    data: { type: 'string' },
    recogniser: { type: 'string', default: existsSync(builtRecogniser) ? builtRecogniser : 'none' },
    tick: { type: 'boolean', default: false },
  },
})

async function main(): Promise<void> {
  const backend = await startBackend({
    port: Number(values.port),
    dataFolder: values.data,
    recogniser: values.recogniser === 'none' ? null : values.recogniser,
    isTicking: values.tick,
    pageFolder: path.join(__dirname, '../dist-desktop-renderer'),
  })
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.once(signal, () => void backend.close())
  console.log(JSON.stringify({ url: backend.url, certificate: backend.certificate }))
}

main().catch((error: Error) => {
  console.error(`The development backend cannot start: ${error.message}`)
  process.exitCode = 1
})

// Simulated rings: `npm run ring [-- SOCKET]`. They have a process of their own so that they outlive the Bluetooth
// worker. The socket serves both the SDK, whose lines are JSON, and the commands that standard input takes.
import { once } from 'node:events'
import { lstatSync, rmSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { radioRequestSchema } from '../radio-protocol'
import { runControlCommand } from './control-commands'
import { createRadioPeer } from './radio-peer'
import { createSimulatedRadio } from './simulated-radio'

const radio = createSimulatedRadio()
const socketPath = path.resolve(process.argv[2] || process.env.TESSALOOM_RING_SOCKET || 'out/ring.sock')

function serve(socket: Socket): void {
  const peer = createRadioPeer(socket)
  // A client that is killed resets its socket; "close" follows and frees what it held.
  socket.on('error', () => {})
  createInterface({ input: socket })
    .on('error', () => {})
    .on('line', (line) => {
      if (line.startsWith('{')) {
        const request = parseJsonAs(radioRequestSchema, line)
        if (request !== null) radio.handle(peer, request)
      } else if (line.trim() !== '') {
        socket.write(runControlCommand(radio, line))
      }
    })
}

/** Removes the socket of a simulator that was killed. One that still answers stays, and listening then fails. */
async function removeStaleSocket(): Promise<void> {
  if (!lstatSync(socketPath, { throwIfNoEntry: false })?.isSocket()) return
  const probe = connect(socketPath)
  await once(probe, 'connect').catch(() => rmSync(socketPath))
  probe.destroy()
}

async function start(): Promise<void> {
  await removeStaleSocket()
  // Whoever reaches the socket can speak into the application, so it is for this user only.
  process.umask(0o077)
  await once(createServer(serve).listen(socketPath), 'listening')
  process.once('exit', () => rmSync(socketPath, { force: true }))
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(0))

  console.log(JSON.stringify({ socket: socketPath }))
  if (process.stdin.isTTY) {
    console.error(`Start the application with TESSALOOM_RING_SOCKET=${socketPath}`)
    console.error('"add a" adds a ring, "help" lists the commands, and Ctrl+C quits.')
  }
  createInterface({ input: process.stdin }).on('line', (line) => {
    if (line.trim() !== '') process.stdout.write(runControlCommand(radio, line))
  })
}

start().catch((error: unknown) => {
  console.error(`The simulated rings could not start: ${error instanceof Error ? error.message : String(error)}`)
  process.exit(1)
})

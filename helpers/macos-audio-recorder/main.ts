// Stands in for the native microphone recorder, using PulseAudio.
import { z } from 'zod'
import { createSerialQueue } from '#shared/async/serial-queue'
import { readCommands, sendEvent } from '../lib/json-lines'
import { findInput, followMicrophones, listInputs } from './inputs'
import { startTake, type Take } from './take'

const commandSchema = z.discriminatedUnion('type', [
  z.object({ type: z.enum(['start', 'stop']), sessionId: z.string() }),
  z.object({ type: z.literal('set_device'), name: z.string().nullable() }),
  z.object({ type: z.literal('shutdown') }),
])
type Command = z.infer<typeof commandSchema>

function recordOnCommand(): void {
  let take: Take | null = null
  let deviceName: string | null = null

  // Runs inside the serial queue. The take is assigned without any wait after the recorder is
  // spawned, so a queued stop finds it.
  async function start(sessionId: string): Promise<void> {
    // Looked up for each take: a microphone that is unplugged gives way to the default until it returns.
    const device = deviceName === null ? undefined : await findInput(deviceName).catch(() => undefined)
    // No `blockMs` is passed, so samples are sent on as soon as `parec` writes them. A failure
    // arrives through an event of the child process, never during this call, so `stopFollowing` is
    // set by the time `fail` uses it.
    const started = startTake(device, {
      onAudio: (pcm) => send('audio_chunk', { sessionId, data: pcm.toString('base64'), captureReady: true }),
      onFailure: fail,
    })
    // `stop` comes first: it marks the take as stopping, so the end of `parec` is not reported as
    // a failure too. The only error is then this one, sent after the last samples.
    const stopFollowing = followMicrophones(() => void started.stop().then(() => fail('The microphone was unplugged')))
    function fail(message: string): void {
      stopFollowing()
      send('error', { sessionId, message })
    }
    take = {
      stop() {
        // Ends the following first, so that a microphone unplugged after a requested stop raises
        // no error.
        stopFollowing()
        return started.stop()
      },
    }
    send('recording_started', { sessionId })
  }

  async function stop(sessionId: string): Promise<void> {
    // Waits for the last samples, so no `audio_chunk` of this take follows `recording_stopped`.
    // Without a take there is nothing to wait for, and the stop is still confirmed.
    await take?.stop()
    take = null
    send('recording_stopped', { sessionId })
  }

  async function handle(command: Command): Promise<void> {
    switch (command.type) {
      case 'start':
        return start(command.sessionId)
      case 'stop':
        return stop(command.sessionId)
      case 'set_device':
        // Takes effect at the next start; a running take keeps its input.
        deviceName = command.name
        return send('device_set', { name: command.name ?? '' })
      case 'shutdown':
        return shutDown()
    }
  }

  async function shutDown(): Promise<void> {
    await take?.stop()
    process.exit(0)
  }

  // A stop that immediately follows its start must find the take.
  const enqueue = createSerialQueue()
  readCommands(commandSchema, (command) => void enqueue(() => handle(command)), shutDown)
  process.on('SIGTERM', shutDown)
  send('status', { state: 'ready' })
}

function send(type: string, fields: object): void {
  sendEvent({ type, ...fields, ts: Date.now() })
}

async function listDevices(): Promise<void> {
  // Without a sound server there are none.
  const inputs = await listInputs().catch(() => [])
  const devices = inputs.map(({ label }) => ({ label, isContinuity: false }))
  sendEvent({ type: 'device_list', devices })
}

switch (process.argv[2]) {
  case '--capture-clock':
    // Nanoseconds become whole microseconds: 5000999n / 1000n is 5000n. The conversion to a number
    // is needed because JSON cannot hold a bigint.
    sendEvent({ type: 'capture_clock', clock: 'mac-absolute', timestampUs: Number(process.hrtime.bigint() / 1000n) })
    break
  case '--list-devices':
    void listDevices()
    break
  default:
    recordOnCommand()
}

import { rmSync } from 'node:fs'
import { buildSample, launchSample } from './sample/run-sample'

interface HostMeasurement {
  /** Frames of 6,400 bytes from the core through a port into a page's worker. */
  framesPerSecond: number
  /** A request from the page to the core and back. */
  roundTripMedianMs: number
  roundTripP99Ms: number
}

const FRAMES = 20_000
const ROUND_TRIPS = 2000

const WORKER = `onmessage = ({ ports: [port] }) => {
  let startedAt
  let frames = 0
  port.onmessage = () => {
    startedAt ??= performance.now()
    frames += 1
    if (frames === ${FRAMES}) postMessage(frames / (performance.now() - startedAt) * 1000)
  }
}`

const RECEIVE_FRAMES = `framesPerSecond = new Promise((resolve) => {
  const worker = new Worker(URL.createObjectURL(new Blob([${JSON.stringify(WORKER)}])))
  worker.onmessage = ({ data }) => resolve(data)
  addEventListener('message', ({ data, ports }) => data === 'port' && worker.postMessage(null, ports))
}), 'listening'`

const SEND_FRAMES = `
  const { port1, port2 } = new MessageChannelMain()
  window.webContents.postMessage('port', null, [port2])
  for (let frame = 0; frame < ${FRAMES}; frame++) port1.postMessage(new ArrayBuffer(6400))`

const MEASURE_REQUESTS = `(async () => {
  const times = []
  for (let request = 0; request < ${ROUND_TRIPS}; request++) {
    const startedAt = performance.now()
    await bridge.echo(request)
    times.push(performance.now() - startedAt)
  }
  return times.sort((left, right) => left - right)
})()`

/** Measures the ways between a page and its core with the sample application. */
async function measureHost(): Promise<HostMeasurement> {
  const folder = await buildSample()
  const sample = launchSample(folder)
  try {
    await sample.ready
    await sample.inPage(RECEIVE_FRAMES)
    await sample.inCore(SEND_FRAMES)
    const framesPerSecond = await sample.inPage('framesPerSecond')
    const times = (await sample.inPage(MEASURE_REQUESTS)) as number[]
    return {
      framesPerSecond: Math.round(Number(framesPerSecond)),
      roundTripMedianMs: Number(times[Math.floor(ROUND_TRIPS / 2)]),
      roundTripP99Ms: Number(times[Math.floor(ROUND_TRIPS * 0.99)]),
    }
  } finally {
    sample.kill('SIGTERM')
    await sample.exitCode()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

export async function measure() {
  const result = await measureHost()
  return [
    { what: 'frames of 6,400 bytes into a page worker', value: `${result.framesPerSecond}/s`, aim: 'over 5,000/s' },
  ]
}

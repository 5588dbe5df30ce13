import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { type Application, findFreePort, startApplication } from '../lib/application'
import { STEREO_FRAME_BYTES, startCapture } from './vault-page'

const FRAMES = 3 * 60 * 60 * 5
const FRAMES_PER_FLUSH = 35
/** The two sides take turns, so that other load on the machine affects both alike. */
const ROUNDS = 12

const BARE_PAGE = `<script>
addEventListener('message', ({ ports: [port] }) => {
  let id = 0
  window.frameWriter = {
    writeAt: (offset, { buffer }) => port.postMessage({ type: 'write', id: ++id, offset, buffer }),
    sync: () => new Promise((resolve) => {
      port.onmessage = () => resolve({ ok: true })
      port.postMessage({ type: 'sync', id: ++id })
    }),
  }
})
</script>`

function writeRoundMs(page: Page, round: number): Promise<number> {
  return page.evaluate(
    async ([first, count, frameBytes, perFlush]) => {
      const startedAt = performance.now()
      for (let frame = first; frame < first + count; frame += perFlush) {
        const writes = []
        for (let index = frame; index < Math.min(frame + perFlush, first + count); index += 1) {
          writes.push(frameWriter.writeAt(index * frameBytes, new Uint8Array(frameBytes).fill(index)))
        }
        const results = await Promise.all([...writes, frameWriter.sync()])
        if (results.some((result) => result?.ok === false)) throw new Error('A frame was not stored')
      }
      return performance.now() - startedAt
    },
    [(round * FRAMES) / ROUNDS, FRAMES / ROUNDS, STEREO_FRAME_BYTES, FRAMES_PER_FLUSH] as const,
  )
}

async function measureMemoryMb(application: Application, page: Page): Promise<{ core: number; page: number }> {
  const status = readFileSync(`/proc/${application.process.pid}/status`, 'utf8')
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize, backingStorageSize } = await session.send('Runtime.getHeapUsage')
  await session.detach()
  return { core: Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024, page: (usedSize + backingStorageSize) / 1024 ** 2 }
}

export async function measure(): Promise<BenchRow[]> {
  const port = await findFreePort()
  const server = createServer((_, response) => response.setHeader('content-type', 'text/html').end(BARE_PAGE)).listen(
    port,
  )
  const bare = await startApplication({
    script: 'e2e/vault/bare-port-application.cjs',
    env: { NODE_OPTIONS: '--require ./out/host/hook.cjs', BARE_PAGE_URL: `http://127.0.0.1:${port}/bare` },
  })
  const application = await startApplication()
  try {
    const barePage = await bare.findPage('/bare')
    await barePage.waitForFunction(() => 'frameWriter' in window)
    const page = await application.findPage(/^\/auth/)
    await startCapture(page)

    let [vaultMs, bareMs] = [0, 0]
    const memory = []
    for (let round = 0; round < ROUNDS; round += 1) {
      bareMs += await writeRoundMs(barePage, round)
      vaultMs += await writeRoundMs(page, round)
      memory.push(await measureMemoryMb(application, page))
    }
    const hourly = memory.filter((_, round) => (round + 1) % (ROUNDS / 3) === 0)
    const memoryRow = (side: 'core' | 'page') => ({
      what: `memory of the ${side} after each hour`,
      value: `${hourly.map((sample) => sample[side].toFixed(0)).join(', ')} MB`,
      aim: 'flat',
    })
    const value = `${(vaultMs / bareMs).toFixed(2)} x (${(vaultMs / 1000).toFixed(1)} s)`
    return [
      { what: 'three hours of stereo through the port, against a bare port', value, aim: 'under 1.5 x' },
      memoryRow('core'),
      memoryRow('page'),
    ]
  } finally {
    server.close()
    await Promise.all([bare.dispose(), application.dispose()])
  }
}

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { expect, test } from 'vitest'

/** Says how it was started, and which signals it hears. */
const ELECTRON = `#!${process.execPath}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => console.log(signal))
process.on('SIGTERM', () => process.exit(0))
setInterval(() => {}, 1000)
console.log(process.env.TESSALOOM_PAGE_URL + ' ' + process.argv.join(' '))`

test('pages keep their origin in Electron while another program has its port, and only a second Ctrl+C ends it', async ({
  onTestFinished,
}) => {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-electron-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  await writeFile(path.join(folder, 'electron'), ELECTRON, { mode: 0o755 })
  // When this fails, another program has the port already.
  const intruder = createServer()
    .on('error', () => {})
    .listen(3000, '127.0.0.1')
  onTestFinished(() => void intruder.close())

  const env = { ...process.env, TESSALOOM_ELECTRON: '1', ELECTRON_OVERRIDE_DIST_PATH: folder }
  const app = spawn(process.execPath, ['scripts/app.mjs'], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  onTestFinished(() => void app.kill('SIGKILL'))
  const lines = createInterface({ input: app.stdout })
  const said: string[] = []
  lines.on('line', (line) => said.push(line))
  await once(lines, 'line')
  const [, port] = /^http:\/\/127\.0\.0\.1:3000 .*=MAP 127\.0\.0\.1:3000 127\.0\.0\.1:(\d+) /.exec(said[0] ?? '') ?? []
  expect(await (await fetch(`http://127.0.0.1:${port}/`)).text()).toContain('<title>')

  // npm passes the terminal's signal on, so the first two are one press, and the third is another.
  for (const pauseMs of [200, 2000]) {
    app.kill('SIGINT')
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
  }
  app.kill('SIGINT')
  expect(await once(app, 'close')).toEqual([0, null])
  expect(said.slice(1)).toEqual(['SIGINT', 'SIGTERM'])
})

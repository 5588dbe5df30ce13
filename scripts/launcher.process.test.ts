import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { expect, test } from 'vitest'

/** Runs one server after the other, and says where. */
const LAUNCHER = `
import { startBackend } from './scripts/launcher.mjs'
for (let backend; ; await backend.exited) {
  backend = await startBackend(process.argv.slice(1), undefined, backend?.socket)
  console.log(JSON.stringify([backend.port, backend.pid]))
}`
const ADDRESS = 'ida@reading-room.example'

test('a killed server leaves its port to the next one only, and its users signed in', async ({ onTestFinished }) => {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-launcher-'))
  const options = ['--data', folder, '--pages', 'http://localhost', '--recogniser', 'none']
  const launcher = spawn(process.execPath, ['--input-type=module', '--eval', LAUNCHER, '--', ...options])
  let terminal = ''
  launcher.stderr.on('data', (text) => {
    terminal += text
  })
  const lines = createInterface({ input: launcher.stdout })[Symbol.asyncIterator]()
  const nextServer = async () => JSON.parse((await lines.next()).value)
  let [port, pid] = await nextServer()
  onTestFinished(async () => {
    launcher.kill('SIGKILL')
    if (isRunning(pid)) process.kill(pid, 'SIGKILL')
    await rm(folder, { recursive: true, maxRetries: 10 })
  })

  /** As a tab of a browser does. */
  async function call(route: string, body?: object, token = '') {
    const origin = `http://127.0.0.1:${port}`
    const answer = await fetch(`${origin}/tessaloom/api${route}`, {
      method: body === undefined ? 'GET' : 'POST',
      headers: { origin, 'content-type': 'application/json', 'x-access-token': token, connection: 'close' },
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(30_000),
    })
    return answer.json()
  }
  await call(`/auth/loginCode/email?account=${ADDRESS}`, {})
  await expect.poll(() => terminal).toMatch(/is \d{6}/)
  const [code] = /\d{6}/.exec(terminal) ?? []
  const { data: token } = await call('/auth/login/email', { email: ADDRESS, code })

  for (let kills = 0; kills < 2; kills++) {
    process.kill(pid, 'SIGKILL')
    await expect.poll(() => isRunning(pid), { interval: 5 }).toBe(false)
    const intruder = createServer().listen(port, '127.0.0.1')
    await expect(once(intruder, 'listening')).rejects.toMatchObject({ code: 'EADDRINUSE' })
    // It waits for the next server.
    expect(await call('/user/profile', undefined, token)).toMatchObject({ code: 0, data: { name: 'ida' } })
    const last = port
    ;[port, pid] = await nextServer()
    expect(port).toBe(last)
  }
})

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

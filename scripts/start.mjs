// One command for a newcomer: installs what is missing, builds, starts the development backend and the application.
import { spawn } from 'node:child_process'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { fileURLToPath } from 'node:url'
import { setUp } from './setup.mjs'

const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))

setUp()
const { build } = await import('./build.mjs')
await build()

/**
 * Starts the backend on a free port and waits for the line that tells its address. Its accounts lie in out/, so that
 * whoever signed in stays signed in.
 */
async function startBackend() {
  const options = ['--port', '0', '--data', path.join(root, 'out/cloud')]
  const backend = spawn(process.execPath, [path.join(root, 'out/backend/server.js'), ...options], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  process.on('exit', () => backend.kill())
  for await (const line of createInterface({ input: backend.stdout })) return JSON.parse(line).url
  throw new Error('The development backend did not start')
}

if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.HEADLESS) {
  console.error('There is no display (DISPLAY is not set): the application runs, but its windows cannot be seen.')
}
process.env.TESSALOOM_API_URL ??= `${await startBackend()}/tessaloom/api`
await import('./app.mjs')

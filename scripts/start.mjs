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

/** Starts the backend on a free port and waits for the line that tells its address. */
async function startBackend() {
  const backend = spawn(process.execPath, [path.join(root, 'out/backend/server.js'), '--port', '0'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  process.on('exit', () => backend.kill())
  for await (const line of createInterface({ input: backend.stdout })) return JSON.parse(line).url
  throw new Error('The development backend did not start')
}

process.env.TESSALOOM_API_URL ??= `${await startBackend()}/tessaloom/api`
await import('./app.mjs')

// Starts the built application as it stands in out/: in Electron where its binary is there, else in the stand-in.
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { findElectron } from './find-electron.mjs'
import { servePages } from './page-server.mjs'

const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
const out = path.join(root, 'out')
const entry = path.join(out, 'main/start.js')

if (!existsSync(entry)) {
  console.error('The application is not built. Run: npm run build')
  process.exit(1)
}

const electron = findElectron()
process.env.TESSALOOM_PLATFORM ??= 'mac'

if (process.env.HOST_PACKAGED !== '1' && !process.env.TESSALOOM_PAGE_URL) {
  // What pages store belongs to their address, so it must be the same at the next start. The stand-in shows any port as
  // plain localhost.
  const port = await servePages(path.join(out, 'dist-desktop-renderer'), electron === null ? 0 : 3000)
  process.env.HOST_PAGE_PORT = String(port)
  process.env.TESSALOOM_PAGE_URL = electron === null ? 'http://localhost' : `http://localhost:${port}`
}

if (electron === null) {
  const require = createRequire(import.meta.url)
  process.argv[1] = entry
  require('../out/host/hook.cjs')
  require(entry)
} else {
  const child = spawn(electron, [out, ...process.argv.slice(2)], { stdio: 'inherit' })
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
  child.on('exit', (code) => process.exit(code ?? 1))
}

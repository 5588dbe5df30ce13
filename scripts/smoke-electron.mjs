// Shows that the built application starts and ends in the real Electron. Everything else runs in the stand-in, too.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { build } from './build.mjs'
import { findElectron } from './find-electron.mjs'

if (findElectron() === null) {
  console.error('Electron’s binary is not here: nothing was tried.')
  process.exit(1)
}
await build()
const configFolder = mkdtempSync(path.join(tmpdir(), 'tessaloom-smoke-'))
const application = spawn(process.execPath, ['scripts/app.mjs'], {
  env: { ...process.env, XDG_CONFIG_HOME: configFolder },
  stdio: ['ignore', 'pipe', 'inherit'],
})
const timer = setTimeout(() => application.kill('SIGKILL'), 60_000)
createInterface({ input: application.stdout }).on('line', (line) => {
  if (line === 'ready') application.kill('SIGTERM')
})
application.on('exit', (code) => {
  clearTimeout(timer)
  rmSync(configFolder, { recursive: true, force: true })
  console.log(code === 0 ? 'Ran in Electron.' : `Failed in Electron: it ended with ${code}.`)
  process.exit(code === 0 ? 0 : 1)
})

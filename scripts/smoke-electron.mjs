// Checks that the application starts and quits in the real Electron, the way `npm start` runs it.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { findElectron } from './find-electron.mjs'
import { root, stop } from './project.mjs'
import { setUp } from './setup.mjs'

const TIMEOUT_MS = 120_000

setUp()
const isLinux = process.platform === 'linux'
if (isLinux) process.env.TESSALOOM_ELECTRON = '1'
if (findElectron() === null) {
  stop('Nothing was tested: Electron’s binary is missing. Install it with: node node_modules/electron/install.js')
}

const dataFolder = mkdtempSync(path.join(tmpdir(), 'tessaloom-smoke-'))
// Signed out it needs no server, and the user's notes and sign-in are left alone.
const ownSettings = { TESSALOOM_API_URL: 'http://127.0.0.1:9/tessaloom/api', TESSALOOM_APP_DATA: dataFolder }
// Many Linux systems, and every root user, refuse the sandbox of a binary that was only unpacked. No foreign page opens.
const args = isLinux ? ['--', '--no-sandbox'] : []
const launcher = spawn(process.execPath, [path.join(root, 'scripts/start.mjs'), ...args], {
  env: { ...process.env, ...ownSettings },
  stdio: ['ignore', 'pipe', 'inherit'],
})
const timer = setTimeout(() => launcher.kill('SIGKILL'), TIMEOUT_MS)
let wasReady = false
createInterface({ input: launcher.stdout }).on('line', (line) => {
  if (line !== 'ready') return
  wasReady = true
  launcher.kill('SIGTERM')
})
launcher.on('error', (error) => stop(error.message))
launcher.on('exit', (code, signal) => {
  clearTimeout(timer)
  rmSync(dataFolder, { recursive: true, force: true })
  if (!wasReady) stop('Failed in Electron: the main window never appeared.')
  if (code !== 0) stop(`Failed in Electron: it ended with ${code ?? signal}.`)
  console.log('Ran in Electron.')
})

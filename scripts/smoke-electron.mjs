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
if (findElectron() === null) stop('Electron’s binary is not installed: nothing was tested.')

const configFolder = mkdtempSync(path.join(tmpdir(), 'tessaloom-smoke-'))
const launcher = spawn(process.execPath, [path.join(root, 'scripts/start.mjs')], {
  env: { ...process.env, XDG_CONFIG_HOME: configFolder },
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
  rmSync(configFolder, { recursive: true, force: true })
  if (!wasReady) stop('Failed in Electron: the main window never appeared.')
  if (code !== 0) stop(`Failed in Electron: it ended with ${code ?? signal}.`)
  console.log('Ran in Electron.')
})

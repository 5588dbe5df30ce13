// Starts the application that is built in out/: in Electron if its binary is available, otherwise in the stand-in.
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { findElectron } from './find-electron.mjs'
import { onQuitSignal } from './launcher.mjs'
import { readLauncherOptions } from './options.mjs'
import { pageSettings, pageSwitches } from './page-origin.mjs'
import { servePages } from './page-server.mjs'
import { out, stop } from './project.mjs'
import { keepBuild } from './running.mjs'

/** With this exit code the application asks to be started again. */
const RESTART_CODE = 75

const args = readLauncherOptions().args.filter((arg) => arg !== '--')
await keepBuild()
const entry = path.join(out, 'main/start.js')
if (!existsSync(entry)) stop('The application is not built. Run: npm run build')

const electron = findElectron()
if (electron === null) {
  // Beside the stand-in, the programs in helpers/ replace the native ones of a Mac. Electron itself has on Linux no such
  // parts, and the application must not look for them.
  process.env.TESSALOOM_PLATFORM ??= 'mac'
  if (process.env.TESSALOOM_PLATFORM === 'mac' && process.env.HOST_PACKAGED !== '1') process.env.HOST_MAC ??= '1'
}

if (process.env.HOST_PACKAGED !== '1' && !process.env.TESSALOOM_PAGE_URL) {
  const pages = path.join(out, 'dist-desktop-renderer')
  Object.assign(process.env, pageSettings(electron, await servePages(pages)))
}

if (electron === null) {
  const require = createRequire(import.meta.url)
  process.argv.splice(1, Number.POSITIVE_INFINITY, entry, ...args)
  require(path.join(out, 'host/hook.cjs'))
  require(entry)
} else {
  // Electron would start anew by itself, but without this process there are no pages.
  process.env.TESSALOOM_RESTART_CODE = String(RESTART_CODE)
  let child
  function launch() {
    // Detached, or the terminal's signals would reach it a second time.
    child = spawn(electron, [...pageSwitches(process.env), out, ...args], { stdio: 'inherit', detached: true })
    child.on('error', (error) => stop(`Electron could not be started: ${error.message}`))
    child.on('exit', (code) => (code === RESTART_CODE ? launch() : process.exit(code ?? 1)))
  }
  onQuitSignal((signal) => child.kill(signal))
  launch()
}

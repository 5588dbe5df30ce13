import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { root, stop } from './project.mjs'

const folder = path.join(root, 'node_modules/electron')

/** Electron's own package reads the same variable. */
const binaryFolder = process.env.ELECTRON_OVERRIDE_DIST_PATH || path.join(folder, 'dist')

function findBinary() {
  const pointer = path.join(folder, 'path.txt')
  const binary = path.join(binaryFolder, existsSync(pointer) ? readFileSync(pointer, 'utf8').trim() : 'electron')
  return existsSync(binary) ? binary : null
}

/**
 * Returns the path of Electron's binary, or null when the stand-in is to be used. The stand-in runs on Linux only, where
 * it is preferred: beside it the voice keyboard works. On other systems a missing binary is downloaded.
 */
export function findElectron() {
  if (process.platform === 'linux') return process.env.TESSALOOM_ELECTRON === '1' ? findBinary() : null
  const binary = findBinary()
  if (binary !== null) return binary
  console.error('Downloading Electron (about 120 MB)…')
  // Its output goes to standard error: standard output is for programs.
  spawnSync(process.execPath, [path.join(folder, 'install.js')], { stdio: ['ignore', 2, 2] })
  return findBinary() ?? stop('Electron could not be downloaded. Check your network connection and try again.')
}

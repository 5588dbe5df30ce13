import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { root, stop } from './project.mjs'

const folder = path.join(root, 'node_modules/electron')

function findBinary() {
  const pointer = path.join(folder, 'path.txt')
  const binary = existsSync(pointer) ? path.join(folder, 'dist', readFileSync(pointer, 'utf8').trim()) : ''
  return binary !== '' && existsSync(binary) ? binary : null
}

/**
 * Returns the path of Electron's binary, or null when the stand-in is to be used. The stand-in runs on Linux only, so
 * on other systems a missing binary is downloaded.
 */
export function findElectron() {
  const binary = findBinary()
  if (binary !== null || process.platform === 'linux') return binary
  console.error('Downloading Electron…')
  spawnSync(process.execPath, [path.join(folder, 'install.js')], { stdio: 'ignore' })
  return findBinary() ?? stop('Electron could not be downloaded. Check your network connection and try again.')
}

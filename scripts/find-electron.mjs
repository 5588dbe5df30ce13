import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

/** The path of Electron's binary, or null where the package came without it. */
export function findElectron() {
  const folder = path.join(path.dirname(fileURLToPath(import.meta.url)), '../node_modules/electron')
  const pointer = path.join(folder, 'path.txt')
  const binary = existsSync(pointer) ? path.join(folder, 'dist', readFileSync(pointer, 'utf8').trim()) : ''
  return binary !== '' && existsSync(binary) ? binary : null
}

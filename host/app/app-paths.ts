import { existsSync, readFileSync, statSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import path from 'node:path'

export interface AppManifest {
  folder: string
  name: string
  version: string
}

/** The application is the nearest folder above its entry script whose package.json names a `main`. */
export function findManifest(script = process.cwd()): AppManifest {
  for (let folder = path.dirname(path.resolve(script)); ; folder = path.dirname(folder)) {
    const file = path.join(folder, 'package.json')
    const manifest = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
    if (manifest.main !== undefined || folder === path.dirname(folder)) {
      return {
        folder,
        name: manifest.productName ?? manifest.name ?? 'Electron',
        version: manifest.version ?? process.versions.electron ?? '',
      }
    }
  }
}

export function assertFolder(folder: string): void {
  if (!path.isAbsolute(folder)) throw new Error('Path must be absolute')
  if (!statSync(folder, { throwIfNoEntry: false })?.isDirectory()) {
    throw new Error(`Failed to set path: the directory ${folder} does not exist`)
  }
}

const HOME_FOLDERS: Record<string, string> = {
  desktop: 'Desktop',
  documents: 'Documents',
  downloads: 'Downloads',
  music: 'Music',
  pictures: 'Pictures',
  videos: 'Videos',
}

/** The default folders of an application on Linux. */
export function defaultPath(name: string, appName: string, chosen: (name: string) => string): string {
  switch (name) {
    case 'home':
      return homedir()
    case 'appData':
      return process.env.XDG_CONFIG_HOME || path.join(homedir(), '.config')
    case 'userData':
      return path.join(chosen('appData'), appName)
    case 'sessionData':
      return chosen('userData')
    case 'logs':
      return path.join(chosen('userData'), 'logs')
    case 'crashDumps':
      return path.join(chosen('userData'), 'Crashpad')
    case 'temp':
      return tmpdir()
    case 'exe':
    case 'module':
      return process.execPath
  }
  const folder = HOME_FOLDERS[name]
  if (folder === undefined) throw new Error(`Failed to get '${name}' path`)
  return path.join(homedir(), folder)
}

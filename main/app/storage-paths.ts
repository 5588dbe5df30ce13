import { chmodSync, mkdirSync } from 'node:fs'
import path from 'node:path'
import type { App } from 'electron'
import { desktopIdentity } from '#shared/identity/desktop-identity'

export interface DesktopStoragePaths {
  /** This build's own files. */
  readonly userData: string
  /** The pages' browser data: cookies, caches, storage. */
  readonly sessionData: string
}

export function resolveDesktopStoragePaths(options: {
  readonly appDataRoot: string
  readonly isPackaged: boolean
}): DesktopStoragePaths {
  const { packagedUserDataDirName, devUserDataDirName, sessionDataDirName } = desktopIdentity
  const folder = options.isPackaged ? packagedUserDataDirName : devUserDataDirName
  const userData = path.join(options.appDataRoot, folder)
  return { userData, sessionData: path.join(userData, sessionDataDirName) }
}

/** Gives this run a profile of its own. Call it before anything reads a path. */
export function moveAppData(app: Pick<App, 'setPath'>, folder: string): void {
  // Electron refuses a folder that does not exist.
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  app.setPath('appData', folder)
}

export function configureDesktopStoragePaths(
  app: Pick<App, 'getPath' | 'setPath' | 'isPackaged'>,
): DesktopStoragePaths {
  const paths = resolveDesktopStoragePaths({ appDataRoot: app.getPath('appData'), isPackaged: app.isPackaged })
  // Only its owner may read the user's words and recordings.
  mkdirSync(paths.sessionData, { recursive: true, mode: 0o700 })
  chmodSync(paths.userData, 0o700)
  app.setPath('userData', paths.userData)
  app.setPath('sessionData', paths.sessionData)
  return paths
}

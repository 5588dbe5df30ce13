import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { desktopIdentity } from '#shared/identity/desktop-identity'

export interface UserDataOptions {
  /** Null starts signed out. */
  readonly account: string | null
  /**
   * The overlays and helpers of the voice keyboard are a large share of a start's cost. With "new" the user has not been
   * through its guide, which then opens on the voice keyboard's page.
   */
  readonly voice: 'off' | 'on' | 'new'
}

export async function prepareUserData(userData: string, { account, voice }: UserDataOptions): Promise<void> {
  await mkdir(userData, { recursive: true })
  // The core moves a token from this legacy file into secure storage when it starts.
  if (account !== null) await writeFile(path.join(userData, 'auth.json'), JSON.stringify({ token: `dev-${account}` }))
  if (voice === 'new') return
  const settings = { guideCompleted: true, enabled: voice === 'on' }
  await writeFile(path.join(userData, 'voice-input-settings.json'), JSON.stringify(settings))
}

/** For a benchmark's application, which starts signed in. It deletes the folder when it is disposed of. */
export async function createBenchFolders(account: string, voice: 'off' | 'on') {
  const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-bench-'))
  const userData = path.join(configFolder, desktopIdentity.devUserDataDirName)
  await prepareUserData(userData, { account, voice })
  return { configFolder, userData }
}

import os from 'node:os'
import { APP_PROTOCOL_ORIGIN } from '#shared/identity/app-protocol'
import type { HostPlatform, Os } from './host-platform'

const NATIVE_OS: Readonly<Partial<Record<NodeJS.Platform, Os>>> = { darwin: 'mac', win32: 'win' }

/** The version reported by a run that only pretends to be on macOS. */
const CLAIMED_MAC_VERSION = '15.0'

/** The user-facing version. Only Electron provides it; Node knows only the kernel's. */
const readSystemVersion = () => ('getSystemVersion' in process ? process.getSystemVersion() : os.release())

const isOs = (value: string | undefined): value is Os => value === 'mac' || value === 'win' || value === 'linux'

/** Settings from the environment. Only unpackaged runs use them. */
export interface RunSettings {
  readonly platform: HostPlatform
  /** Where the pages are. */
  readonly baseUrl: string
  /** Replaces the address of the backend, for core and pages alike. */
  readonly apiBaseUrl: string | undefined
  /** Replaces the system's folder for the data of applications. */
  readonly appDataRoot: string | undefined
  readonly printBootProfile: boolean
  /** The exit code at which whoever started the application starts it again. */
  readonly restartCode: number | undefined
}

export function readRunSettings(isPackaged: boolean, env: NodeJS.ProcessEnv = process.env): RunSettings {
  const nativeOs = NATIVE_OS[process.platform] ?? 'linux'
  const claimedOs = isPackaged ? undefined : env.TESSALOOM_PLATFORM
  const runOs = isOs(claimedOs) ? claimedOs : nativeOs
  const osVersion = runOs === nativeOs ? readSystemVersion() : CLAIMED_MAC_VERSION
  return {
    platform: { os: runOs, nativeOs, osVersion, isPackaged },
    baseUrl: isPackaged ? APP_PROTOCOL_ORIGIN : env.TESSALOOM_PAGE_URL || 'http://127.0.0.1:3000',
    apiBaseUrl: isPackaged ? undefined : env.TESSALOOM_API_URL || undefined,
    appDataRoot: isPackaged ? undefined : env.TESSALOOM_APP_DATA || undefined,
    printBootProfile: Boolean(env.TESSALOOM_BOOT_PROFILE),
    restartCode: isPackaged ? undefined : Number(env.TESSALOOM_RESTART_CODE) || undefined,
  }
}

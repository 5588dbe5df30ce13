/** The operating systems that the application distinguishes. */
export type Os = 'mac' | 'win' | 'linux'

/**
 * Where the application runs, decided once in `main/start.ts` and handed to whoever needs it.
 * `os` is the system that the application behaves for; `nativeOs` the one whose folders and services it really has.
 */
export interface HostPlatform {
  readonly os: Os
  readonly nativeOs: Os
  readonly osVersion: string
  readonly isPackaged: boolean
}

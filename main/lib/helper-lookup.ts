import { existsSync } from 'node:fs'
import path from 'node:path'
import type { HostPlatform } from './host-platform'
import type { MainLogger } from './logger'

export interface HelperLookupOptions {
  readonly platform: HostPlatform
  /** The application's code folder: `app.getAppPath()`. */
  readonly appPath: string
  readonly log: MainLogger
  readonly workingDirectory?: string
}

export interface HelperLookup {
  /** The absolute path of a helper program, or null where there is none. Looked up again each time. */
  resolveDarwinHelperBinaryPath(binaryName: string): string | null
  /** Whether to offer what the program does. A run from source may lack it, and no permission would help there. */
  isOffered(binaryName: string): boolean
  /**
   * A program that ships with macOS. A helper of the same name takes precedence: it is the stand-in on other systems.
   */
  resolveSystemTool(binaryName: string, systemPath: string): string
}

const HELPER_FOLDER = path.join('resources', 'bin')

export function createHelperLookup(options: HelperLookupOptions): HelperLookup {
  const { platform, appPath, log, workingDirectory = process.cwd() } = options

  // Helpers receive accessibility rights, so a packaged build loads them only from its own files, never from the
  // working directory.
  const folders = platform.isPackaged
    ? [path.join(appPath.replace(/\.asar$/, '.asar.unpacked'), HELPER_FOLDER)]
    : [path.join(workingDirectory, HELPER_FOLDER), path.join(workingDirectory, 'out', HELPER_FOLDER)]

  const reportedMissing = new Set<string>()
  const candidatesOf = (binaryName: string) => folders.map((folder) => path.join(folder, binaryName))

  function resolveDarwinHelperBinaryPath(binaryName: string): string | null {
    if (platform.os !== 'mac') return null
    const candidates = candidatesOf(binaryName)
    const found = candidates.find((candidate) => existsSync(candidate))
    if (found === undefined && !reportedMissing.has(binaryName)) {
      reportedMissing.add(binaryName)
      log.warn('voice-input', 'native helper binary not found', { binaryName, candidates })
    }
    return found ?? null
  }

  return {
    resolveDarwinHelperBinaryPath,
    isOffered: (binaryName) => platform.isPackaged || resolveDarwinHelperBinaryPath(binaryName) !== null,
    resolveSystemTool: (binaryName, systemPath) =>
      candidatesOf(binaryName).find((candidate) => existsSync(candidate)) ?? systemPath,
  }
}

import { readdir, rm } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import type { Os } from '#main/lib/host-platform'

/** The same for every flavor of the application; their files differ by their package names. */
const LOG_DIRECTORY_NAME = 'tessaloom'
const DESKTOP_LOG_RETENTION_DAYS = 7
const MS_PER_UTC_DAY = 24 * 60 * 60 * 1000

export interface LogDirectoryOptions {
  readonly homeDirectory?: string
  /** Where the user keeps settings on Linux, when it is not the usual folder. */
  readonly configDirectory?: string
}

export function resolveDesktopLogDirectory(nativeOs: Os, options: LogDirectoryOptions = {}): string {
  const { homeDirectory = os.homedir(), configDirectory = process.env.XDG_CONFIG_HOME } = options
  if (nativeOs === 'mac') return path.join(homeDirectory, 'Library', 'Logs', LOG_DIRECTORY_NAME)
  if (nativeOs === 'win') return path.join(homeDirectory, 'AppData', 'Roaming', LOG_DIRECTORY_NAME, 'logs')
  const isUsable = configDirectory !== undefined && path.isAbsolute(configDirectory)
  return path.join(isUsable ? configDirectory : path.join(homeDirectory, '.config'), LOG_DIRECTORY_NAME, 'logs')
}

/** The local date as eight digits. */
export function formatDesktopLogDateStamp(date: Date): string {
  return String(date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate()).padStart(8, '0')
}

export function buildDesktopDailyLogFileName(packageName: string, date: Date): string {
  return `${packageName}-${formatDesktopLogDateStamp(date)}.log`
}

/** Where a full log file is moved, replacing an earlier one. */
export function toRotatedLogFile(file: string): string {
  return file.replace(/\.log$/, '.old.log')
}

export function buildDesktopRotatedDailyLogFileName(packageName: string, date: Date): string {
  return toRotatedLogFile(buildDesktopDailyLogFileName(packageName, date))
}

// Ages are counted between calendar dates, so that neither zone nor daylight-saving time moves them.
function toLocalEpochDay(date: Date): number {
  return Math.floor(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / MS_PER_UTC_DAY)
}

function parseCalendarEpochDay(year: number, month: number, day: number): number | null {
  const date = new Date(0)
  date.setUTCFullYear(year, month - 1, day)
  const exists = date.getUTCFullYear() === year && date.getUTCMonth() === month - 1 && date.getUTCDate() === day
  return exists ? date.getTime() / MS_PER_UTC_DAY : null
}

function readFileEpochDay(fileName: string, packageName: string): number | null {
  if (!fileName.startsWith(`${packageName}-`)) return null
  const stamp = /^(\d{4})(\d{2})(\d{2})(?:\.old)?\.log$/.exec(fileName.slice(packageName.length + 1))
  return stamp === null ? null : parseCalendarEpochDay(Number(stamp[1]), Number(stamp[2]), Number(stamp[3]))
}

/** The package's own day files that are old enough to go, in the order of their names. */
export function selectExpiredDesktopLogFiles(
  fileNames: readonly string[],
  packageName: string,
  now: Date,
  retentionDays = DESKTOP_LOG_RETENTION_DAYS,
): string[] {
  const newestExpiredDay = toLocalEpochDay(now) - Math.max(1, retentionDays)
  return fileNames
    .filter((fileName) => {
      const day = readFileEpochDay(fileName, packageName)
      return day !== null && day <= newestExpiredDay
    })
    .sort()
}

/** Deletes expired day files; what cannot be deleted stays until a later start. */
export async function pruneExpiredDesktopLogs(
  directory: string,
  packageName: string,
  now = new Date(),
  retentionDays?: number,
): Promise<void> {
  const fileNames = await readdir(directory).catch(() => [])
  const expired = selectExpiredDesktopLogFiles(fileNames, packageName, now, retentionDays)
  await Promise.allSettled(expired.map((fileName) => rm(path.join(directory, fileName))))
}

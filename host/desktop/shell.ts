import { execFile, spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { promisify } from 'node:util'
import { isOnDesktop } from '../browser/runtime'
import { record } from '../control/recorder'
import { HostObject } from '../host-object'

/** xdg-open may run for as long as the program it started, so one that is still running has succeeded. */
const OPENER_FAILS_WITHIN_MS = 3000

/** Opens things on the desktop. Under HOST_CONTROL or without a display, calls are only recorded. */
class Shell extends HostObject {
  async openExternal(url: string): Promise<void> {
    record('shell.openExternal', url)
    if (!(await hasOpener(url)) || !(await openOnDesktop(url))) throw new Error('Failed to open URL')
  }

  async openPath(file: string): Promise<string> {
    record('shell.openPath', file)
    return existsSync(file) && (await openOnDesktop(file)) ? '' : 'Failed to open path'
  }

  showItemInFolder(file: string): void {
    record('shell.showItemInFolder', file)
    if (existsSync(file)) void openOnDesktop(path.dirname(path.resolve(file)))
  }
}

/** What no program opens, xdg-open gives to the web browser, which then shows an error. */
async function hasOpener(url: string): Promise<boolean> {
  const scheme = new URL(url).protocol.slice(0, -1)
  if (!isOnDesktop() || ['http', 'https', 'mailto'].includes(scheme)) return true
  const query = promisify(execFile)('xdg-mime', ['query', 'default', `x-scheme-handler/${scheme}`])
  return query.then(({ stdout }) => stdout.trim() !== '').catch(() => false)
}

/** Resolves with false when nothing on this machine opens the target. */
async function openOnDesktop(target: string): Promise<boolean> {
  if (!isOnDesktop()) return true
  const opener = spawn('xdg-open', [target], { detached: true, stdio: 'ignore' })
  opener.unref()
  return new Promise((resolve) => {
    opener.on('error', () => resolve(false))
    opener.on('exit', (code) => resolve(code === 0))
    setTimeout(resolve, OPENER_FAILS_WITHIN_MS, true).unref()
  })
}

export const shell = new Shell()

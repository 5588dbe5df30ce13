/*
 * Records each request to the desktop, and passes URLs and files to xdg-open where that is
 * allowed. The calls do not wait for the opener, so their promises say nothing about its success.
 */
import { spawn } from 'node:child_process'
import { HostObject } from './host-object'
import { record } from './recorder'
import { runtime } from './runtime'

/** Hands things to the desktop. Under control from outside, or without a display, it is only recorded. */
class Shell extends HostObject {
  async openExternal(url: string): Promise<void> {
    record('shell.openExternal', url)
    openOnDesktop(url)
  }

  async openPath(file: string): Promise<string> {
    record('shell.openPath', file)
    openOnDesktop(file)
    return ''
  }

  showItemInFolder(file: string): void {
    record('shell.showItemInFolder', file)
  }

  beep(): void {
    record('shell.beep')
  }
}

function openOnDesktop(target: string): void {
  if (process.env.HOST_CONTROL || runtime().display === undefined) return
  // Detached and unreferenced, the opener does not keep this process running.
  const opener = spawn('xdg-open', [target], { detached: true, stdio: 'ignore' })
  // Without a listener, a missing xdg-open would be thrown as an uncaught exception.
  opener.on('error', () => console.error(`host: nothing on this machine opens ${target}`))
  opener.unref()
}

export const shell = new Shell()

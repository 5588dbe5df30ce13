import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { isOnDesktop } from '../browser/runtime'
import { record } from '../control/recorder'
import { HostObject } from '../host-object'

/** Opens things on the desktop. Under HOST_CONTROL or without a display, calls are only recorded. */
class Shell extends HostObject {
  async openExternal(url: string): Promise<void> {
    record('shell.openExternal', url)
    openOnDesktop(url)
  }

  async openPath(file: string): Promise<string> {
    record('shell.openPath', file)
    if (!existsSync(file)) return 'Failed to open path'
    openOnDesktop(file)
    return ''
  }

  showItemInFolder(file: string): void {
    record('shell.showItemInFolder', file)
    if (existsSync(file)) openOnDesktop(path.dirname(path.resolve(file)))
  }

  beep(): void {
    record('shell.beep')
  }
}

function openOnDesktop(target: string): void {
  if (!isOnDesktop()) return
  const opener = spawn('xdg-open', [target], { detached: true, stdio: 'ignore' })
  opener.on('error', () => console.error(`host: nothing on this machine opens ${target}`))
  opener.unref()
}

export const shell = new Shell()

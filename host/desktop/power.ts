import { isOnDesktop, runtime } from '../browser/runtime'
import { record, registerTarget } from '../control/recorder'
import { HostObject } from '../host-object'

/** Its events are triggered through the control socket. */
class PowerMonitor extends HostObject {
  private isLocked = false

  constructor() {
    super()
    this.on('lock-screen', () => {
      this.isLocked = true
    })
    this.on('unlock-screen', () => {
      this.isLocked = false
    })
  }

  getSystemIdleState(): 'active' | 'locked' {
    return this.isLocked ? 'locked' : 'active'
  }
}

class PowerSaveBlocker extends HostObject {
  private readonly blockers = new Map<number, string>()
  private lastId = 0

  start(type: string): number {
    this.lastId += 1
    this.blockers.set(this.lastId, type)
    this.apply()
    record('powerSaveBlocker.start', { id: this.lastId, type })
    return this.lastId
  }

  stop(id: number): boolean {
    record('powerSaveBlocker.stop', { id })
    const wasStarted = this.blockers.delete(id)
    this.apply()
    return wasStarted
  }

  isStarted(id: number): boolean {
    return this.blockers.has(id)
  }

  /** The browser holds one request, at the strongest level that any blocker needs. */
  private apply(): void {
    if (!isOnDesktop()) return
    const { browser } = runtime()
    const level = [...this.blockers.values()].includes('prevent-display-sleep') ? 'display' : 'system'
    const request =
      this.blockers.size === 0 ? browser.call('power.releaseKeepAwake') : browser.call('power.requestKeepAwake', level)
    request.catch((error: Error) => {
      if (!browser.isClosing) console.error(`host: cannot keep the machine awake: ${error.message}`)
    })
  }
}

export const powerMonitor = new PowerMonitor()
export const powerSaveBlocker = new PowerSaveBlocker()
registerTarget('powerMonitor', powerMonitor)

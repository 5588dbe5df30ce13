/*
 * Provides power state and sleep blockers held purely in memory: nothing here reaches the real
 * system, and a battery is never reported.
 */
import { HostObject } from './host-object'
import { record, registerTarget } from './recorder'

/** Its events are triggered from outside. */
class PowerMonitor extends HostObject {
  isOnBatteryPower(): boolean {
    return false
  }
}

class PowerSaveBlocker extends HostObject {
  private readonly blockers = new Set<number>()
  private lastId = 0

  start(type: string): number {
    // Ids count up from 1 and are not reused, so a stopped id never matches a later blocker.
    this.lastId += 1
    this.blockers.add(this.lastId)
    record('powerSaveBlocker.start', { id: this.lastId, type })
    return this.lastId
  }

  stop(id: number): boolean {
    record('powerSaveBlocker.stop', { id })
    // False for an unknown id or a second stop.
    return this.blockers.delete(id)
  }

  isStarted(id: number): boolean {
    return this.blockers.has(id)
  }
}

export const powerMonitor = new PowerMonitor()
export const powerSaveBlocker = new PowerSaveBlocker()
registerTarget('powerMonitor', powerMonitor)

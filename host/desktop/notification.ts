import { assertReady } from '../app/readiness'
import { record, registerTarget } from '../control/recorder'
import { HostEvent, HostObject } from '../host-object'

let lastNumber = 0

/** Recorded instead of shown; a click on it can be triggered. */
export class Notification extends HostObject {
  readonly title: string
  readonly body: string
  private readonly name: string

  constructor(private readonly options: { title?: string; body?: string } = {}) {
    super()
    assertReady('Notification')
    lastNumber += 1
    this.title = options.title ?? ''
    this.body = options.body ?? ''
    this.name = `Notification:${lastNumber}`
    registerTarget(this.name, this)
  }

  static isSupported(): boolean {
    return true
  }

  show(): void {
    record('Notification.show', { target: this.name, ...this.options })
    this.emit('show', new HostEvent())
  }

  close(): void {
    record('Notification.close', { target: this.name })
    this.emit('close', new HostEvent())
  }
}

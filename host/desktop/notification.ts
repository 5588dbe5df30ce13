import { assertReady } from '../app/readiness'
import { isOnDesktop, runtime } from '../browser/runtime'
import { record, registerTarget } from '../control/recorder'
import { HostEvent, HostObject } from '../host-object'
import { readPrivacy } from './privacy'

/** The browser requires an icon. This one is a single transparent pixel. */
const ICON =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='

const shown = new Map<string, Notification>()
let lastNumber = 0
let isFollowing = false

/** Passes clicks on the browser's notifications to their objects. */
function followBrowser(): void {
  if (isFollowing) return
  isFollowing = true
  runtime().browser.onReport((event, name) => {
    const notification = shown.get(String(name))
    if (event === 'notification-clicked') notification?.emit('click', new HostEvent())
    if (event === 'notification-closed') notification?.emit('close', new HostEvent({ reason: 'userCanceled' }))
    if (event === 'notification-expired') notification?.emit('close', new HostEvent({ reason: 'timedOut' }))
    if (event.startsWith('notification-')) shown.delete(String(name))
  })
}

/** Shown by the browser. Under HOST_CONTROL it is only recorded, and a click on it can be triggered. */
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

  /** Without a display there is nobody to show one to. */
  static isSupported(): boolean {
    return isOnDesktop() || Boolean(process.env.HOST_CONTROL)
  }

  show(): void {
    record('Notification.show', { target: this.name, ...this.options })
    // Until the user has decided, the system shows and says nothing.
    const permission = readPrivacy('notifications')
    if (permission === 'denied') this.report('failed', 'Notifications are not allowed')
    else if (permission === 'granted' && isOnDesktop()) this.showInBrowser()
    else if (permission === 'granted') this.report('show')
  }

  private showInBrowser(): void {
    followBrowser()
    shown.set(this.name, this)
    const look = { type: 'basic', iconUrl: ICON, title: this.title, message: this.body }
    runtime()
      .browser.call('notifications.create', this.name, look)
      .then(
        () => this.report('show'),
        (error: Error) => {
          shown.delete(this.name)
          this.report('failed', error.message)
        },
      )
  }

  private report(event: 'show' | 'failed', ...details: string[]): void {
    setImmediate(() => this.emit(event, new HostEvent(), ...details))
  }

  close(): void {
    record('Notification.close', { target: this.name })
    // The browser may be closing.
    if (shown.delete(this.name))
      runtime()
        .browser.call('notifications.clear', this.name)
        .catch(() => {})
    this.emit('close', new HostEvent())
  }
}

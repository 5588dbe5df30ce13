import { EventEmitter } from 'node:events'

// `await`, JSON, the console and test tools probe any value for these, so they must not throw.
const PROBED_BY_THE_LANGUAGE = new Set(['then', 'toJSON', 'href', 'asymmetricMatch', 'nodeType', 'tagName', 'domain'])

const missingMembers = new Proxy(EventEmitter.prototype, {
  get(target, key, receiver) {
    if (typeof key === 'symbol' || key in target || PROBED_BY_THE_LANGUAGE.has(key)) {
      return Reflect.get(target, key, receiver)
    }
    throw new Error(`host: ${receiver.constructor.name}.${key} is not available`)
  },
})

/** Base class of the runtime's objects: accessing a member that is not implemented throws with its name. */
export class HostObject extends EventEmitter {
  constructor() {
    super()
    // Shared objects get one listener per window, however many there are.
    this.setMaxListeners(0)
  }
}

Object.setPrototypeOf(HostObject.prototype, missingMembers)

/** Makes these methods throw once the object is destroyed, as Electron's do. */
export function refuseWhenDestroyed(type: { prototype: { isDestroyed(): boolean } }, names: readonly string[]): void {
  for (const name of names) {
    const method: (...args: unknown[]) => unknown = Reflect.get(type.prototype, name)
    Object.defineProperty(type.prototype, name, {
      value(this: typeof type.prototype, ...args: unknown[]) {
        assertAlive(this)
        return method.apply(this, args)
      },
    })
  }
}

export function assertAlive(object: { isDestroyed(): boolean }): void {
  if (object.isDestroyed()) throw new TypeError('Object has been destroyed')
}

/** The event object that Electron passes to listeners as their first argument. */
export class HostEvent {
  defaultPrevented = false

  constructor(properties: object = {}) {
    Object.assign(this, properties)
  }

  preventDefault(): void {
    this.defaultPrevented = true
  }
}

/** Emits an event and returns whether a listener prevented its default. */
export function emitPreventable(emitter: EventEmitter, name: string, properties?: object): boolean {
  const event = new HostEvent(properties)
  emitter.emit(name, event)
  return event.defaultPrevented
}

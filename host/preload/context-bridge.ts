/**
 * Publishes an API object as a global of the page. The object is copied recursively, with
 * functions replaced by wrappers that copy in both directions, and the finished copy is frozen
 * before it is defined on the window.
 */
export interface ContextBridge {
  exposeInMainWorld(name: string, api: unknown): void
}

/** Gives the page copies: it can call the exposed API, but cannot reach or change the originals. */
export function createContextBridge(): ContextBridge {
  return {
    exposeInMainWorld(name, api) {
      if (name in window) throw new Error(`Cannot bind an API on top of an existing property on the window object`)
      Object.defineProperty(window, name, { value: freezeAll(copyAcross(api)), enumerable: true })
    },
  }
}

function copyAcross(value: unknown): unknown {
  if (typeof value === 'function') {
    // Arguments are copied on the way in and the result on the way out, so neither side holds the
    // other's plain objects.
    return (...args: unknown[]) => copyAcross(value(...args.map(copyAcross)))
  }
  if (value === null || typeof value !== 'object') return value
  if (value instanceof Promise) return value.then(copyAcross)
  if (value instanceof Element || value instanceof Blob) return value
  if (Array.isArray(value)) return value.map(copyAcross)
  if (isRecord(value)) return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, copyAcross(item)]))
  return structuredClone(value)
}

function isRecord(value: object): boolean {
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

function freezeAll(value: unknown): unknown {
  // Typed arrays are left out because `Object.freeze` throws on a view that has elements.
  if (value !== null && typeof value === 'object' && !ArrayBuffer.isView(value)) {
    Object.values(value).forEach(freezeAll)
    Object.freeze(value)
  }
  return value
}

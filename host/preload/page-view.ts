import type { Addresses } from '../network/addresses'

/** The window as the preload script sees it: with the application's URL, not the browser's mapped one. */
export function createPageView({ toApplication, toBrowser }: Addresses): Window {
  if (toApplication(location.href) === location.href) return window

  const postMessage = (message: unknown, target?: string | WindowPostMessageOptions, transfer?: Transferable[]) => {
    if (typeof target === 'string') window.postMessage(message, toBrowser(target), transfer)
    else window.postMessage(message, { ...target, targetOrigin: toBrowser(target?.targetOrigin ?? '/') })
  }
  const own: Record<PropertyKey, unknown> = { location: createLocation(toApplication), postMessage }
  return new Proxy(window, {
    get(_, name) {
      if (Object.hasOwn(own, name)) return own[name]
      const value = Reflect.get(window, name)
      // Browser functions need the real window as `this`. Classes, recognised by their prototype, stay unbound.
      return typeof value === 'function' && value.prototype === undefined ? value.bind(window) : value
    },
    set: (_, name, value) => Reflect.set(window, name, value),
  })
}

function createLocation(toApplication: (address: string) => string): object {
  const read = () => new URL(toApplication(location.href))
  const parts = ['href', 'protocol', 'host', 'hostname', 'port', 'pathname', 'search', 'hash'] as const
  const view = { toString: () => read().href }
  for (const part of parts) Object.defineProperty(view, part, { get: () => read()[part], enumerable: true })
  // `URL.origin` is "null" for custom schemes.
  Object.defineProperty(view, 'origin', { get: () => `${read().protocol}//${read().host}`, enumerable: true })
  return view
}

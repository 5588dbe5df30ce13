import type { AppLocaleSnapshot } from '../identity/app-locale'
import type { DesktopBridge, DesktopEnv } from './desktop-bridge'

type Namespace<Group extends keyof DesktopBridge> = NonNullable<DesktopBridge[Group]>

/** Every method of the bridge, by a name such as "auth.get". */
type Methods = {
  [Entry in {
    [Group in keyof DesktopBridge]-?: {
      [Name in keyof Namespace<Group> & string]: { name: `${Group}.${Name}`; method: Namespace<Group>[Name] }
    }[keyof Namespace<Group> & string]
  }[keyof DesktopBridge] as Entry['name']]: Entry['method']
}
export type SubscriptionName = Extract<keyof Methods, `${string}.on${Capitalize<string>}`>
export type RequestName = Exclude<keyof Methods, SubscriptionName>
export type ArgsOf<Name extends keyof Methods> = Methods[Name] extends (...args: infer Args) => unknown ? Args : never
export type PayloadOf<Name extends SubscriptionName> = ArgsOf<Name>[0] extends (payload: infer Payload) => unknown
  ? Payload
  : never

type ReplyOf<Name extends RequestName> = Methods[Name] extends (...args: never) => Promise<infer Reply> ? Reply : never

/** Replies of the fake core. A request without one succeeds with null. */
export type FakeAnswers = { readonly [Name in RequestName]?: ReplyOf<Name> }

/** Here a function can reply, too. Its text alone could not be sent to a page. */
export type FakeResponders = {
  readonly [Name in RequestName]?: ReplyOf<Name> | ((...args: ArgsOf<Name>) => ReplyOf<Name>)
}

export interface FakeBridgeOptions {
  /** By the request's name. */
  readonly answers: Readonly<Record<string, unknown>>
  readonly locale?: AppLocaleSnapshot['locale']
  readonly env?: Partial<DesktopEnv>
  /** The operations of groups that a page copies, and whose names it therefore has to be told. */
  readonly operations?: Partial<Record<keyof DesktopBridge, readonly string[]>>
}

/**
 * Gives a page a fake core that accepts every request and records it. It runs before the page's own scripts, and uses
 * nothing outside itself, because tests send its text to the page.
 */
export function installFakeBridge({ answers, locale = 'en', env, operations = {} }: FakeBridgeOptions): void {
  const calls: { name: string; args: unknown[] }[] = []
  const listeners = new Map<string, Set<(payload: unknown) => void>>()

  function subscribe(name: string, listener: (payload: unknown) => void) {
    const group = listeners.get(name) ?? new Set()
    listeners.set(name, group.add(listener))
    return () => group.delete(listener)
  }
  function createMethod(name: string) {
    if (/\.on[A-Z]/.test(name)) return (listener: () => void) => subscribe(name, listener)
    return async (...args: unknown[]) => {
      calls.push({ name, args })
      const answer = answers[name]
      if (typeof answer === 'function') return answer(...args)
      // Requests of the recording vault have a form of their own.
      return answer ?? { success: true, data: null, ok: true, value: null }
    }
  }
  function namespace(group: string, fixed: object = {}) {
    const known = operations[group as keyof DesktopBridge] ?? []
    const methods = Object.fromEntries(known.map((operation) => [operation, createMethod(`${group}.${operation}`)]))
    return new Proxy(
      { ...methods, ...fixed },
      {
        get: (target, operation) =>
          Reflect.get(target, operation) ??
          (typeof operation === 'string' ? createMethod(`${group}.${operation}`) : undefined),
      },
    )
  }

  const bridge = new Proxy(
    {
      env: {
        target: 'desktop',
        os: 'mac',
        version: '1.0.0',
        material: 'css',
        labsFeatures: {},
        backendCell: {},
        ...env,
      },
      locale: namespace('locale', { initial: { locale, displayName: 'tessaLoom', launchDisplayName: 'tessaLoom' } }),
      contentWindows: namespace('contentWindows', {
        initial: { windowId: '1', target: null, locations: [] },
        input: namespace('contentWindows.input'),
      }),
    },
    { get: (target, group: string) => Reflect.get(target, group) ?? namespace(group) },
  )
  Object.assign(globalThis, {
    __TESSALOOM__: bridge,
    fakeCore: {
      calls,
      push(name: string, payload: unknown) {
        for (const listener of listeners.get(name) ?? []) listener(payload)
      },
    },
  })
}

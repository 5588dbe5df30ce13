import type { Page } from 'playwright-core'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'

type Namespace<Group extends keyof DesktopBridge> = NonNullable<DesktopBridge[Group]>

/** Every method of the bridge, by a name such as "auth.get". */
type Methods = {
  [Entry in {
    [Group in keyof DesktopBridge]-?: {
      [Name in keyof Namespace<Group> & string]: { name: `${Group}.${Name}`; method: Namespace<Group>[Name] }
    }[keyof Namespace<Group> & string]
  }[keyof DesktopBridge] as Entry['name']]: Entry['method']
}
type SubscriptionName = Extract<keyof Methods, `${string}.on${Capitalize<string>}`>
type RequestName = Exclude<keyof Methods, SubscriptionName>
type ArgsOf<Name extends keyof Methods> = Methods[Name] extends (...args: infer Args) => unknown ? Args : never
type PayloadOf<Name extends SubscriptionName> = ArgsOf<Name>[0] extends (payload: infer Payload) => unknown
  ? Payload
  : never

/** Replies of the fake core. A request without one succeeds with null. */
export type FakeAnswers = {
  readonly [Name in RequestName]?: Methods[Name] extends (...args: never) => Promise<infer Reply> ? Reply : never
}

declare global {
  interface Window {
    fakeCore: {
      readonly calls: { readonly name: string; readonly args: readonly unknown[] }[]
      push(listenerName: string, payload: unknown): void
    }
  }
}

/** Runs in the page before its own scripts: a fake core that accepts every request and records it. */
function installBridge(answers: Readonly<Record<string, unknown>>): void {
  const calls: { name: string; args: unknown[] }[] = []
  const listeners = new Map<string, Set<(payload: unknown) => void>>()

  function subscribe(name: string, listener: (payload: unknown) => void) {
    const group = listeners.get(name) ?? new Set()
    listeners.set(name, group.add(listener))
    return () => group.delete(listener)
  }
  const namespace = (group: string, fixed: object = {}) =>
    new Proxy(fixed, {
      get(target, operation: string) {
        if (operation in target) return Reflect.get(target, operation)
        const name = `${group}.${operation}`
        if (operation.startsWith('on')) return (listener: () => void) => subscribe(name, listener)
        return async (...args: unknown[]) => {
          calls.push({ name, args })
          return answers[name] ?? { success: true, data: null }
        }
      },
    })

  const locale = { initial: { locale: 'en', displayName: 'tessaLoom', launchDisplayName: 'tessaLoom' } }
  const env = { target: 'desktop', os: 'mac', version: '1.0.0', material: 'css', labsFeatures: {}, backendCell: {} }
  const bridge = new Proxy(
    {
      env,
      locale: namespace('locale', locale),
      contentWindows: namespace('contentWindows', {
        initial: { windowId: '1', target: null, locations: [] },
        input: namespace('contentWindows.input'),
      }),
    },
    { get: (target, group: string) => Reflect.get(target, group) ?? namespace(group) },
  )
  Object.assign(window, {
    __TESSALOOM__: bridge,
    fakeCore: {
      calls,
      push(name: string, payload: unknown) {
        for (const listener of listeners.get(name) ?? []) listener(payload)
      },
    },
  })
}

export interface FakeCore {
  /** Calls the page's listeners of a subscription, such as "voiceInput.onSnapshot". */
  push<Name extends SubscriptionName>(name: Name, payload: PayloadOf<Name>): Promise<void>
  /** The arguments of each call of a request so far. */
  calls<Name extends RequestName>(name: Name): Promise<ArgsOf<Name>[]>
}

/** Gives the page a fake core. Call it before the page is opened. */
export async function installFakeCore(page: Page, answers: FakeAnswers = {}): Promise<FakeCore> {
  await page.addInitScript(installBridge, answers as Record<string, unknown>)
  return {
    push: (name, payload) =>
      page.evaluate((push) => window.fakeCore.push(push.name, push.payload), { name, payload } as {
        name: string
        payload: unknown
      }),
    calls: (name) =>
      page.evaluate(
        (wanted) => window.fakeCore.calls.filter((call) => call.name === wanted).map(({ args }) => args),
        name as string,
      ) as Promise<never>,
  }
}

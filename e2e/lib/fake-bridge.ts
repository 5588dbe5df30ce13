import type { Page } from 'playwright-core'
import {
  type ArgsOf,
  type FakeAnswers,
  installFakeBridge,
  type PayloadOf,
  type RequestName,
  type SubscriptionName,
} from '#shared/ipc/fake-bridge'

export type { FakeAnswers }

declare global {
  interface Window {
    fakeCore: {
      readonly calls: { readonly name: string; readonly args: readonly unknown[] }[]
      push(listenerName: string, payload: unknown): void
    }
  }
}

export interface FakeCore {
  /** Calls the page's listeners of a subscription, such as "voiceInput.onSnapshot". */
  push<Name extends SubscriptionName>(name: Name, payload: PayloadOf<Name>): Promise<void>
  /** The arguments of each call of a request so far. */
  calls<Name extends RequestName>(name: Name): Promise<ArgsOf<Name>[]>
}

/** Gives the page a fake core. Call it before the page is opened. */
export async function installFakeCore(page: Page, answers: FakeAnswers = {}): Promise<FakeCore> {
  await page.addInitScript(installFakeBridge, { answers: answers as Record<string, unknown> })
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

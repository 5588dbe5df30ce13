import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { VoiceInputIpcCommand } from '#shared/ipc/voice-input-command'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

declare global {
  interface Window {
    fakeCore: {
      readonly calls: { readonly name: string; readonly args: readonly unknown[] }[]
      push(listenerName: string, payload: unknown): void
    }
  }
}

/** Runs in the page before its own scripts: a core that says yes to everything, and notes what it was asked. */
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
    { env, locale: namespace('locale', locale) },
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
  pushSnapshot(snapshot: VoiceInputSnapshot): Promise<void>
  /** What the page has told the core so far. */
  commands(): Promise<VoiceInputIpcCommand[]>
  /** Waits until the page has sent a command with these fields. */
  expectCommand(command: Record<string, unknown>): Promise<void>
  calls(name: string): Promise<unknown[][]>
}

/** Gives the page a core of its own, before it is opened. `answers` are replies by operation. */
export async function installFakeCore(page: Page, answers: Readonly<Record<string, unknown>> = {}): Promise<FakeCore> {
  await page.addInitScript(installBridge, answers)
  const calls = (name: string) =>
    page.evaluate(
      (wanted) => window.fakeCore.calls.filter((call) => call.name === wanted).map(({ args }) => [...args]),
      name,
    )
  const commands = async () => (await calls('voiceInput.command')).map(([command]) => command as VoiceInputIpcCommand)
  return {
    pushSnapshot: (snapshot) =>
      page.evaluate((payload) => window.fakeCore.push('voiceInput.onSnapshot', payload), snapshot),
    commands,
    expectCommand: (command) =>
      expect.poll(commands, { timeout: 10_000 }).toContainEqual(expect.objectContaining(command)),
    calls,
  }
}

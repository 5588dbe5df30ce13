import { expect, test, vi } from 'vitest'
import { createIpcServer } from '#main/ipc/ipc-server'
import { platformChannels } from '#shared/ipc/channels'
import type { IpcReply } from '#shared/ipc/reply'
import { ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import { VoiceInputShortcutValidationError } from './settings/shortcut-patch'
import { registerVoiceInputIpcHandlers } from './voice-input-ipc'
import type { VoiceInputSystem } from './voice-input-switch'

const channels = platformChannels.voiceInput
type Handler = (event: object, ...args: unknown[]) => Promise<IpcReply<unknown>>

function setUp(system: Partial<VoiceInputSystem> = {}, { isTrusted = true } = {}) {
  const handlers = new Map<string, Handler>()
  const reports: unknown[] = []
  const ipc = createIpcServer({
    ipcMain: { handle: (channel: string, handler: Handler) => handlers.set(channel, handler) } as never,
    senders: {
      register() {},
      isTrusted: () => isTrusted,
      assert() {
        if (!isTrusted) throw new Error('Permission denied')
      },
    },
    log: { info() {}, warn() {}, error() {} },
    reportFault() {},
  })
  registerVoiceInputIpcHandlers({
    ipc,
    reporter: { reportDesktopError: (error: unknown) => reports.push(error) } as never,
    whenLoaded: async () => ({ system: system as VoiceInputSystem, notifySentencePolishStatus: () => false }),
  })
  const ask = (channel: string, ...args: unknown[]) => handlers.get(channel)?.({ sender: {} }, ...args)
  return { ask, reports, channels: [...handlers.keys()] }
}

test('a page that is not ours gets nothing, on any channel', async () => {
  const system = new Proxy({}, { get: () => vi.fn(() => 'a secret') })
  const stranger = setUp(system, { isTrusted: false })
  expect(stranger.channels).toContain(channels.executeRingCommand)
  for (const channel of stranger.channels) {
    const refusal = {
      success: false,
      error: { code: 'VOICE_INPUT_ERROR', message: 'Permission denied', retryable: false },
    }
    const isRing = channel === channels.executeRingCommand
    expect(await stranger.ask(channel)).toEqual(isRing ? { ok: false, code: 'RING_INVALID_COMMAND' } : refusal)
  }
})

const fail = (error: unknown) => () => {
  throw error
}

test.each([
  ['a chord that is taken', new VoiceInputShortcutValidationError('assistant', 'duplicate_slot_conflict'), false],
  ['a listener that is not ready yet', new ShortcutCaptureError('listener_not_ready'), true],
  ['a capture that the user gave up', new ShortcutCaptureError('capture_cancelled', 'escape'), false],
])('%s is reported by its code', async (_, error, retryable) => {
  const { ask, reports } = setUp({ captureActivationShortcut: fail(error), updateSettings: fail(error) })
  const channel = error instanceof ShortcutCaptureError ? channels.captureActivationShortcut : channels.updateSettings
  const reply = await ask(channel, ...(channel === channels.updateSettings ? [{}] : []))
  expect(reply).toEqual({ success: false, error: { code: error.code, message: error.message, retryable } })
  expect(reports).toEqual([])
})

test('a capture that fails for no known reason is reported', async () => {
  const error = new Error('The system is shutting down.')
  const { ask, reports } = setUp({ captureActivationShortcut: fail(error) })
  expect(await ask(channels.captureActivationShortcut)).toMatchObject({ error: { code: 'capture_failed' } })
  expect(reports).toEqual([error])
})

import { expect, test } from 'vitest'
import { platformChannels } from './channels'
import { requestContracts } from './contracts'

const { command, updateSettings, copyResult, captureActivationShortcut } = platformChannels.voiceInput

function judge(channel: keyof typeof requestContracts, ...args: unknown[]): string {
  return requestContracts[channel].args.safeParse(args).error?.issues[0]?.message ?? 'accepted'
}

const viewport = { width: 680, height: 152, devicePixelRatio: 2 }
const regions = { cancel: null, toast: null }
const retry = { x: 0, y: 0, width: 0, height: 10 }
const event = { type: 'FN_DOWN', atMs: 0 }

test.each([
  [{ type: 'copy_text', text: 'x'.repeat(1_000_000) }, true],
  [{ type: 'copy_text', text: 'x'.repeat(1_000_001) }, false],
  [{ type: 'dismiss_result', reason: 'escape', version: 1 }, true],
  [{ type: 'dismiss_result', reason: 'escape' }, false],
  [{ type: 'dismiss_result', reason: 'escape', version: 1.5 }, false],
  [{ type: 'set_hud_hit_regions', version: 1, regions, viewport }, true],
  [{ type: 'set_hud_hit_regions', version: 1, regions: { ...regions, retry }, viewport }, false],
  [{ type: 'open_main_chat', version: 1, sessionId: 'a'.repeat(128) }, true],
  [{ type: 'open_main_chat', version: 1, sessionId: '../settings' }, false],
  [{ type: 'inject_event', event: { ...event, activationTimestamp: '18446744073709551615' } }, true],
  [{ type: 'inject_event', event: { ...event, activationTimestamp: '18446744073709551616' } }, false],
  [{ type: 'inject_event', event: { type: 'DICTATION_POLISH_COMPLETED', atMs: 0, text: '' } }, false],
  [{ type: 'type_text', text: 'x' }, false],
])('a page may send %j: %s', (value, isAllowed) => {
  expect(judge(command, value)).toBe(isAllowed ? 'accepted' : 'Invalid voice input command')
})

test.each([
  [{}, true],
  [{ assistantShortcut: null, audioDevice: null }, true],
  [{ dictationShortcut: { keys: ['fn'] } }, true],
  [{ assistantShortcut: false }, false],
  [{ dictationPostProcessLevel: 3 }, false],
  [{ enabled: undefined }, false],
  [{ persistedConfigCorrupted: true }, false],
])('a page may change %j: %s', (patch, isAllowed) => {
  expect(judge(updateSettings, patch)).toBe(isAllowed ? 'accepted' : 'Invalid voice input settings')
})

test('each refusal has its channel’s message, and trailing arguments may be omitted', () => {
  expect(judge(copyResult, 0)).toBe('Invalid result presentation')
  expect(judge(captureActivationShortcut)).toBe('accepted')
  expect(judge(captureActivationShortcut, 'assistant', { allowSlotConflict: true })).toBe('accepted')
  expect(judge(captureActivationShortcut, 'assistant', { force: true })).toBe('capture_failed')
})

/*
 * Checks how lines of the listener become events, and how shortcuts and listener states become
 * what is sent or shown. Most cases are table rows that pair an input with its result, and an
 * expected undefined means that the line is dropped. Nothing is mocked, so the shared chord rules
 * run for real and a change to them can show up here.
 */
import { expect, test } from 'vitest'
import type { ShortcutKey } from '#shared/voice-input-domain/shortcut-chord'
import { buildApplyPolicyPayload, mapNativeStatusToHelperStatus, parseHotkeyDaemonEvent } from './hotkey-protocol'

/**
 * Puts a timestamp on the event and serialises it, so the cases go through the JSON step as well.
 * The spread comes last, so a case could set its own ts.
 */
const parse = (event: object) => parseHotkeyDaemonEvent(JSON.stringify({ ts: 5, ...event }))

const escapePressed = { family: 'gesture', type: 'escape_pressed', sessionEpoch: 4 }
const completed = { family: 'capture', type: 'capture_completed', captureId: 'capture-1', slot: 'dictation' }
const down = { family: 'gesture', type: 'shortcut_down', slot: 'dictation', initialMode: 'dictation' }

// The timestamp row uses 2^64, one more than the largest unsigned 64-bit number,
// 18446744073709551615. The chord row shows that duplicates go and the order is fixed: key_k,
// command, shift, shift becomes shift, command, key_k.
test.each([
  ['an event without a slot where it has none', escapePressed, { ...escapePressed, ts: 5 }],
  ['unknown fields, which are left out', { ...escapePressed, colour: 'red' }, { ...escapePressed, ts: 5 }],
  ['a negative epoch', { ...escapePressed, sessionEpoch: -1 }, undefined],
  ['half an epoch', { ...escapePressed, sessionEpoch: 4.5 }, undefined],
  ['an optional field of the wrong kind', { ...down, appName: 7 }, undefined],
  ['a timestamp beyond 64 bits', { ...down, activationTimestamp: '18446744073709551616' }, undefined],
  [
    'keys that are held while an offer stands',
    { family: 'handoff', type: 'handoff_down', slot: 'dictation', handoffEpoch: 3, appName: 'Mail' },
    { ...down, ts: 5, appName: 'Mail' },
  ],
  [
    'another key beside them',
    { family: 'handoff', type: 'handoff_disarmed', slot: 'dictation', handoffEpoch: 3 },
    { family: 'gesture', type: 'shortcut_up', slot: 'dictation', ts: 5 },
  ],
  [
    'a preview with a key that no chord has',
    { ...completed, type: 'capture_preview', keys: ['left_shift'] },
    undefined,
  ],
  ['a chord that is not allowed', { ...completed, keys: ['fn', 'key_a'] }, undefined],
  [
    'a chord in any order',
    { ...completed, keys: ['key_k', 'command', 'shift', 'shift'] },
    { ...completed, ts: 5, shortcut: { keys: ['shift', 'command', 'key_k'] } },
  ],
  [
    'a permission error, in our own words',
    { family: 'health', type: 'permission_error', kind: 'event_tap', permission: 'event_tap', message: 'tap?' },
    {
      family: 'health',
      type: 'permission_error',
      kind: 'event_tap',
      ts: 5,
      message: 'Failed to create macOS keyboard event tap.',
    },
  ],
])('reads %s', (_, line, event) => {
  expect(parse(line)).toEqual(event)
})

test('drops a line that is not JSON', () => {
  expect(parseHotkeyDaemonEvent('{"family":"gest')).toBeUndefined()
})

// The columns are the title, the dictation and assistant keys as given, then both as sent. In the
// last row key_d alone is invalid, so dictation falls back to fn; the assistant's fn then repeats
// it and becomes null.
test.each<[string, ShortcutKey[], ShortcutKey[] | null, ShortcutKey[], ShortcutKey[] | null]>([
  ['the defaults', ['fn'], ['fn', 'space'], ['fn'], ['fn', 'space']],
  ['no assistant chord', ['control', 'key_d'], null, ['control', 'key_d'], null],
  ['an assistant chord that repeats the other', ['fn'], ['fn'], ['fn'], null],
  ['an invalid dictation chord', ['key_d'], ['fn'], ['fn'], null],
])('sends %s to the listener', (_, dictationKeys, assistantKeys, dictation, assistant) => {
  const slots = {
    dictationShortcut: { keys: dictationKeys },
    assistantShortcut: assistantKeys && { keys: assistantKeys },
  }
  expect(buildApplyPolicyPayload(slots, { kind: 'none' }).slots).toEqual({ dictation, assistant })
})

// Without a reason the message names timeout as the cause.
test('a lost event tap is an error that names its cause', () => {
  const message = 'Activation shortcut event tap disabled (timeout) and is recovering.'
  expect(mapNativeStatusToHelperStatus('tap_disabled', undefined)).toEqual({ kind: 'error', message })
})

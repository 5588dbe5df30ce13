/*
 * Checks the gestures that sequences of key presses report, and the keys they keep from other
 * programs. Each row gives a policy and a string of steps; `play` runs them against a new gesture
 * tracker and returns both the events as short strings and the keys claimed at the end. The first
 * table compares the events, the second the claims. Time moves only where a step says so, so
 * neither table depends on real timers.
 */
import { expect, test } from 'vitest'
import type { ShortcutKey } from '#shared/voice-input-domain/shortcut-chord'
import { CHORD_FORMING_MS, createKeyGestures } from './key-gestures'
import type { PressedKey } from './key-names'
import type { ListenerPolicy } from './listener-protocol'

/**
 * Plays presses (`+key`) and releases (`-key`), and returns the reported events. `wait` advances the time, and `ended`
 * tells that a hands-free take has ended.
 */
function play(policy: Partial<ListenerPolicy['slots']> & { overlay?: ListenerPolicy['overlay'] }, steps: string) {
  const reported: string[] = []
  const keycodes = new Map<string, number>()
  let atMs = 0
  const gestures = createKeyGestures((event) => {
    const detail = 'initialChord' in event ? event.initialChord : ''
    const slot = 'slot' in event ? event.slot : ''
    // Joins the parts that an event has: `mode_toggle dictation false`, but just `escape_pressed`,
    // which has no slot. A false `initialChord` stays visible, since only empty parts are dropped.
    reported.push([event.type, slot, detail].filter((part) => part !== '').join(' '))
  })
  // By default the assistant's chord is the dictation chord plus Space, so one can grow into the
  // other.
  const { overlay = { kind: 'none' }, dictation = ['fn'], assistant = ['fn', 'space'] } = policy
  gestures.apply({ slots: { dictation, assistant }, overlay })
  for (const step of steps.split(' ')) {
    const key = step.slice(1) as PressedKey
    // A key keeps its first keycode, so a second `+fn` without a release is an auto-repeat and not
    // another key.
    const keycode = keycodes.get(key) ?? keycodes.size + 1
    keycodes.set(key, keycode)
    // Exactly the limit is already too late: 500 - 0 < 500 is false. Presses with no `wait`
    // between them share one time and count as still forming a chord.
    if (step === 'wait') atMs += CHORD_FORMING_MS
    else if (step === 'ended') {
      // The policy must leave `latched` first, as `speakOn` does nothing under that overlay. In
      // `+fn ended -fn` the held key then begins a hold; in `+fn -fn ended` nothing is left to
      // begin one.
      gestures.apply({ slots: { dictation, assistant }, overlay: { kind: 'none' } })
      gestures.speakOn()
    } else if (step.startsWith('+')) gestures.press({ keycode, key, atMs, origin: { activationTimestamp: '1' } })
    else gestures.release(keycode)
  }
  return { reported, claimed: [...gestures.claimedKeys()] }
}

const controlOption: ShortcutKey[] = ['control', 'option']
const latched = { kind: 'latched', sessionEpoch: 1 } as const
const handoff = { kind: 'handoff', handoffEpoch: 1 } as const

// In the offer taken with the longer chord, Space and Fn start an assistant hold. Releasing Space
// leaves Fn, which matches dictation, so the hold moves to that slot without an event and Return
// confirms for dictation. The gesture is then spent, which is why the last release reports
// nothing.
test.each([
  ['a hold, with its repeats', {}, '+fn +fn -fn -fn', ['shortcut_down dictation', 'shortcut_up dictation']],
  ['another chord of the system', {}, '+fn +other -fn', ['shortcut_down dictation', 'shortcut_cancelled dictation']],
  ['a slip while speaking', {}, '+fn wait +other -fn', ['shortcut_down dictation', 'shortcut_up dictation']],
  [
    'Space at once, then again',
    {},
    '+fn +space -space wait +space -fn -space',
    ['shortcut_down dictation', 'mode_toggle dictation true', 'mode_toggle dictation false', 'shortcut_up dictation'],
  ],
  ['Space before Fn', {}, '+space +fn -fn', ['shortcut_down assistant', 'shortcut_up assistant']],
  ['half a chord', { dictation: controlOption }, '+control -control +option -option', []],
  ['more than a chord', { dictation: controlOption }, '+shift +control +option -option', []],
  [
    'a chord that grows into the other',
    { dictation: controlOption, assistant: ['control', 'option', 'key_k'] as ShortcutKey[] },
    '+control +option +key_k -key_k',
    ['shortcut_down dictation', 'shortcut_down assistant', 'shortcut_up assistant'],
  ],
  ['the end of a hands-free take', { overlay: latched }, '+fn -fn ended', ['latched_finish dictation']],
  [
    'keys that end a hands-free take and stay down for the next one',
    { overlay: latched },
    '+fn ended -fn',
    ['latched_finish dictation', 'shortcut_down dictation', 'shortcut_up dictation'],
  ],
  ['Escape in a hands-free take', { overlay: latched }, '+escape -escape', ['escape_pressed']],
  [
    'an accepted offer',
    { overlay: handoff },
    '+fn +return -return -fn',
    ['shortcut_down dictation', 'handoff_confirm dictation'],
  ],
  [
    'an offer that is taken with the longer chord, one key after the other',
    { overlay: handoff },
    '+space +fn -space +return -return -fn',
    ['shortcut_down assistant', 'handoff_confirm dictation'],
  ],
  [
    'a question and a slip after an offer',
    { overlay: handoff },
    '+fn +space -space wait +other -fn',
    ['shortcut_down dictation', 'mode_toggle dictation true', 'shortcut_up dictation'],
  ],
  [
    'a chord that is tried out',
    { overlay: { kind: 'probe', probeId: 'p' } as const },
    '+fn -fn',
    ['probe_down', 'probe_up'],
  ],
  ['anything while switched off', { overlay: { kind: 'disabled' } as const }, '+fn -fn', []],
])('reports %s', (_, policy, steps, reported) => {
  expect(play(policy, steps).reported).toEqual(reported)
})

// Claims are read after the last step. A row with `+other` shows what is claimed when no chord is
// held: a one-key chord needs no modifier, and Escape depends on the overlay alone. The order of
// the expected keys matters, as the set is compared as an array.
test.each([
  ['nothing', {}, '+other', []],
  ['Space while Fn is down', {}, '+fn', ['space']],
  ['Space until it is released, since it repeats itself', {}, '+fn +space -fn', ['space']],
  [
    'the last key of a chord, once its modifiers are down',
    { dictation: ['control', 'key_d'] as ShortcutKey[] },
    '+control',
    ['key_d'],
  ],
  ['a chord of one key, always', { dictation: ['f13'] as ShortcutKey[] }, '+other', ['f13']],
  ['Escape in a hands-free take', { overlay: latched }, '+other', ['escape']],
  ['Return while it takes an offer', { overlay: handoff }, '+fn', ['return', 'space']],
])('keeps from other programs: %s', (_, policy, steps, claimed) => {
  expect(play(policy, steps).claimed).toEqual(claimed)
})

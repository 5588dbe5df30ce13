import { ask, type Display } from './display'

/** X11 keysyms. */
export const KEYSYM = {
  space: 0x0020,
  c: 0x0063,
  v: 0x0076,
  x: 0x0078,
  returnKey: 0xff0d,
  escape: 0xff1b,
  insert: 0xff63,
  f1: 0xffbe,
  shiftLeft: 0xffe1,
  shiftRight: 0xffe2,
  controlLeft: 0xffe3,
  controlRight: 0xffe4,
  metaLeft: 0xffe7,
  metaRight: 0xffe8,
  altLeft: 0xffe9,
  altRight: 0xffea,
  superLeft: 0xffeb,
  superRight: 0xffec,
} as const

const LAST_ASCII = 0x7f
const LOCK = 2
const NUM_LOCK = 16
/** A key grab covers one modifier state, and Caps Lock and Num Lock count as modifiers. */
export const LOCK_STATES = [0, LOCK, NUM_LOCK, LOCK | NUM_LOCK]

/** Reads a QueryKeymap reply: one bit per key. */
export function isDown(keymap: Buffer, keycode: number): boolean {
  return ((keymap[keycode >> 3] ?? 0) & (1 << (keycode & 7))) !== 0
}

export interface Keyboard {
  /** The first key with this keysym; undefined when the keyboard has none. */
  keycodeOf(keysym: number): number | undefined
  /** All keys with this keysym without Shift. The second layout counts for keys that write another alphabet in the first. */
  keycodesOf(keysym: number): readonly number[]
  /** A key's keysym without Shift, in the first layout. */
  keysymOf(keycode: number): number
  /** The modifier bits that a key sets while it is down; 0 for an ordinary key. */
  modifierOf(keycode: number): number
}

export async function readKeyboard({ client, keycodes }: Display): Promise<Keyboard> {
  const { first, count } = keycodes
  const [rows, modifiers] = await Promise.all([
    ask<readonly (readonly number[])[]>((done) => client.GetKeyboardMapping(first, count, done)),
    ask<readonly (readonly number[])[]>((done) => client.GetModifierMapping(done)),
  ])

  return {
    keycodeOf(keysym) {
      const index = rows.findIndex((row) => row[0] === keysym)
      return index < 0 ? undefined : first + index
    },
    // Each layout has two columns: without Shift and with it.
    keycodesOf: (keysym) =>
      rows.flatMap(([symbol = 0, , second], index) =>
        symbol === keysym || (symbol > LAST_ASCII && second === keysym) ? [first + index] : [],
      ),
    keysymOf: (keycode) => rows[keycode - first]?.[0] ?? 0,
    modifierOf: (keycode) =>
      modifiers.reduce((mask, row, bit) => (row.includes(keycode) ? mask | (1 << bit) : mask), 0),
  }
}

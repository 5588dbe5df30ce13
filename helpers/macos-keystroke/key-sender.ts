import { setTimeout } from 'node:timers/promises'
import type { XTest } from 'x11'
import { ask, type Display } from '../lib/x11/display'
import { isDown, readKeyboard } from '../lib/x11/keyboard'
import { announceSyntheticKeys } from '../lib/x11/synthetic-keys'

export interface KeySender {
  /** Presses and releases the key with the modifier, whatever keys the user is holding. */
  press(keysym: number, modifierKeysym?: number): Promise<void>
}

const NOW = 0
const NO_WINDOW = 0
const ASYNC = 1
const ALREADY_GRABBED = 1
const GRAB_ATTEMPTS = 20

export async function createKeySender(display: Display): Promise<KeySender> {
  const { client, window, keycodes } = display
  const test = await ask<XTest>((done) => client.require('xtest', done))
  const announce = await announceSyntheticKeys(display)

  const send = (type: number, keycode: number) => test.FakeInput(type, keycode, NOW, NO_WINDOW, 0, 0)
  const allKeycodes = Array.from({ length: keycodes.count }, (_, index) => keycodes.first + index)

  async function readHeldKeys(): Promise<number[]> {
    const keymap = await ask<Buffer>((done) => client.QueryKeymap(done))
    return allKeycodes.filter((keycode) => isDown(keymap, keycode))
  }

  /**
   * Grabs the server once the keyboard is free, and returns which keys are down. A program that has grabbed a key
   * briefly holds the whole keyboard on each press or repeat of that key, and would receive our keys too.
   */
  async function takeServer(): Promise<number[]> {
    for (let attempt = 1; ; attempt += 1) {
      client.GrabServer()
      announce(true)
      // Our window is never mapped, so the grab fails; its status shows whether another client has the keyboard.
      const [held, status] = await Promise.all([
        readHeldKeys(),
        ask<number>((done) => client.GrabKeyboard(window, 0, NOW, ASYNC, ASYNC, done)),
      ])
      if (status !== ALREADY_GRABBED || attempt === GRAB_ATTEMPTS) return held
      giveServer()
      await setTimeout(1)
    }
  }

  function giveServer(): void {
    announce(false)
    client.UngrabServer()
  }

  return {
    async press(keysym, modifierKeysym) {
      const keyboard = await readKeyboard(display)
      const keycode = keyboard.keycodeOf(keysym)
      const modifier = modifierKeysym === undefined ? undefined : keyboard.keycodeOf(modifierKeysym)
      if (keycode === undefined) throw new Error('The keyboard has no such key')
      const wanted = modifier === undefined ? 0 : keyboard.modifierOf(modifier)

      const held = await takeServer()
      const disturbing = held.filter((key) => (keyboard.modifierOf(key) & ~wanted) !== 0)
      const isModifierHeld = held.some((key) => (keyboard.modifierOf(key) & wanted) !== 0)
      for (const key of disturbing) send(test.KeyRelease, key)
      if (modifier !== undefined && !isModifierHeld) send(test.KeyPress, modifier)
      send(test.KeyPress, keycode)
      send(test.KeyRelease, keycode)
      if (modifier !== undefined && !isModifierHeld) send(test.KeyRelease, modifier)
      if (disturbing.length > 0) {
        // A key held on a physical keyboard stays down whatever we send; pressing it again would leave it stuck.
        const stillHeld = await readHeldKeys()
        for (const key of disturbing) if (!stillHeld.includes(key)) send(test.KeyPress, key)
      }
      giveServer()
    },
  }
}

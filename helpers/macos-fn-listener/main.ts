// Stands in for the native key listener: reports the user's voice input chords, wherever they are pressed.
import x11, { type XInput } from 'x11'
import { readCommands, sendEvent } from '../lib/json-lines'
import { followPrivacy, type Privacy, readPrivacy } from '../lib/privacy-file'
import { ask, type Display, openDisplay } from '../lib/x11/display'
import { readFrontWindow, readWindowClass } from '../lib/x11/front-window'
import { isDown } from '../lib/x11/keyboard'
import { followSyntheticKeys } from '../lib/x11/synthetic-keys'
import { type ChordCapture, createChordCapture } from './chord-capture'
import { createKeyClaims } from './key-claims'
import { createKeyGestures, SPEAKING_ON_MS } from './key-gestures'
import { followKeyNames } from './key-names'
import { commandSchema, type ListenerCommand, type ListenerEvent } from './listener-protocol'

/**
 * Both differ from 1, the code for a failed setup or a lost display connection.
 */
const EXIT_NO_ACCESSIBILITY = 2
const EXIT_NO_EVENT_TAP = 3

function report(event: ListenerEvent): void {
  const line = { ...event, ts: Date.now() }
  sendEvent(line)
}

function reportStatus(reason?: 'query'): void {
  // Fn has no system action here, and no program can hide its keys from the listener.
  const health = { secureInput: false, fnSystemSuppression: 'not_needed', tapTier: 'session' } as const
  report({ family: 'health', type: 'status', state: 'ready', reason, ...health })
}

/** Like the real listener, reports a missing permission and exits. */
function endWithoutPermission({ accessibility, inputMonitoring }: Privacy): void {
  // The order decides when both permissions are missing: only `accessibility` is reported, since
  // the process exits before the second check.
  if (accessibility !== 'granted') {
    report({ family: 'health', type: 'permission_error', kind: 'accessibility' })
    process.exit(EXIT_NO_ACCESSIBILITY)
  }
  if (inputMonitoring !== 'granted') {
    report({ family: 'health', type: 'permission_error', kind: 'event_tap' })
    process.exit(EXIT_NO_EVENT_TAP)
  }
}

/** Caches the active program's name, so that reporting a press needs no round trip. */
async function followFrontProgram(display: Display): Promise<() => { appName?: string; bundleId?: string }> {
  const activeWindow = await display.atom('_NET_ACTIVE_WINDOW')
  let program: { appName?: string; bundleId?: string } = {}

  async function update(): Promise<void> {
    const window = await readFrontWindow(display)
    const names = window === null ? null : await readWindowClass(display, window)
    // A window without a class clears the name, so that a press is not attributed to the program
    // that was active before.
    program = names?.className ? { appName: names.className, bundleId: names.instance } : {}
  }
  // Subscribes before the first read below, so a change during that read triggers another update.
  display.client.ChangeWindowAttributes(display.root, { eventMask: x11.eventMask.PropertyChange })
  display.onEvent((event) => {
    // The window may be gone before its name is read; the next active window triggers another update.
    if (event.name === 'PropertyNotify' && event.atom === activeWindow) update().catch(() => {})
  })
  await update().catch(() => {})
  return () => program
}

/**
 * Sets up everything that a key press needs before it selects key events and reads commands.
 * `ready` is reported last.
 */
async function listen(): Promise<void> {
  const display = await openDisplay()
  const { client } = display
  const input = await ask<XInput>((done) => client.require('xinput', done))
  // `release` uses `names` and `gestures`, which are assigned further down. That works because no
  // key is grabbed before the first `updateClaims`, so no release can come from a grab yet.
  const claims = createKeyClaims(display, release)
  const frontProgram = await followFrontProgram(display)
  const names = await followKeyNames(display)
  const gestures = createKeyGestures((event) => {
    report(event)
    // Gives the user 300 ms to let go. `speakOn` begins a new take only if the chord is still held
    // and the policy has left `latched` by then.
    if (event.type === 'latched_finish') setTimeout(speakOn, SPEAKING_ON_MS)
  })
  let capture: ChordCapture | null = null
  let isSynthetic = false

  // Must follow each change of the held keys or the policy. Names are looked up anew, as the
  // layout may have changed, and one name can stand for several keycodes, such as both Shift keys.
  // A grab matches an exact modifier state: if the held Fn key sets the Control bit, Space has to
  // be grabbed with that bit.
  function updateClaims(): void {
    const { keycodesOf, modifiersOf } = names()
    claims.set([...gestures.claimedKeys()].flatMap(keycodesOf), modifiersOf(gestures.heldKeycodes()))
  }

  function press(keycode: number, time: number): void {
    const key = names().nameOf(keycode)
    capture?.press(keycode, key)
    const origin = { activationTimestamp: String(time), ...frontProgram() }
    // Gestures get the press during a capture too. They start nothing then, but must know which
    // keys are down when the next policy arrives.
    gestures.press({ keycode, key, atMs: time, origin })
    updateClaims()
  }

  // The same release can arrive twice, as a raw event and from a grab. The second call finds the
  // keycode no longer held and reports nothing.
  function release(keycode: number): void {
    capture?.release(keycode)
    gestures.release(keycode)
    updateClaims()
  }

  function speakOn(): void {
    gestures.speakOn()
    updateClaims()
  }

  /** A key released while synthetic keys were sent would otherwise count as held forever. */
  async function dropReleasedKeys(): Promise<void> {
    const keymap = await ask<Buffer>((done) => client.QueryKeymap(done))
    // `heldKeycodes` returns a copy, so `release` may remove keys during the loop.
    for (const keycode of gestures.heldKeycodes()) if (!isDown(keymap, keycode)) release(keycode)
  }

  function handleCommand(command: ListenerCommand): void {
    switch (command.type) {
      case 'apply_policy':
        // Stops the old capture's timeout, which could otherwise report a cancellation for a
        // capture that has been replaced. Disposing itself reports nothing.
        capture?.dispose()
        capture = command.overlay.kind === 'capture' ? createChordCapture(command.overlay, command.slots, report) : null
        gestures.apply(command)
        // The overlay alone can change the claims: `latched` claims Escape before any key is
        // pressed.
        updateClaims()
        break
      case 'query_status':
        reportStatus('query')
        break
      case 'shutdown':
        process.exit(0)
    }
  }

  await followSyntheticKeys(display, (isSending) => {
    // Keys typed by a program are ignored, or they could complete or cancel the user's chord.
    isSynthetic = isSending
    if (!isSending) void dropReleasedKeys()
  })
  display.onEvent((event) => {
    if (isSynthetic) return
    if (event.name === 'XIRawKeyPress') press(Number(event.detail), event.time)
    if (event.name === 'XIRawKeyRelease') release(Number(event.detail))
  })
  display.onClose(() => process.exit(1))

  const mask = input.EventMask.RawKeyPress | input.EventMask.RawKeyRelease
  // Raw events arrive whichever window has the focus. Master devices stand for the keyboards
  // behind them, so a press is not reported again for the physical device.
  input.XISelectEvents(display.root, { deviceId: input.AllMasterDevices, mask })
  followPrivacy(endWithoutPermission)
  readCommands(commandSchema, handleCommand, () => process.exit(0))
  reportStatus()
}

// The system's Fn action is never changed here, so there is nothing to restore.
if (!process.argv.includes('--restore-fn-lease-if-orphaned')) {
  // Checked before the display is opened, so a missing permission is what gets reported even when
  // no display can be reached.
  endWithoutPermission(readPrivacy())
  listen().catch((error: Error) => {
    console.error(error.message)
    process.exit(1)
  })
}

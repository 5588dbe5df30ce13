/*
 * Runs one-line text commands that drive the simulated rings and returns what they print.
 * `runControlCommand` splits the line, looks up the first word in `COMMANDS` and passes the rest
 * to that entry, which changes the radio or a ring in place and collects output in `lines`.
 * Entries made by `ringCommand` first find their ring by its label. Bad input is reported by
 * throwing; the error then becomes the whole reply, and lines collected so far are dropped.
 */
import path from 'node:path'
import { z } from 'zod'
import { RING_KEY_CODES, RING_TOUCH_AUDIO_FINISH } from '#shared/ring-domain/ring-events'
import { DEFAULT_VOICE_INPUT_RING_NAME } from '#shared/ring-domain/ring-name'
import type { SimulatedRadio } from './simulated-radio'
import {
  createSimulatedRing,
  dropConnection,
  ringSettingsSchema,
  type SimulatedRing,
  sendFromRing,
} from './simulated-ring'
import { readSpeech, streamSpeech } from './speech'

interface ControlCommand {
  /** What follows the command's name. */
  readonly usage: string
  readonly description: string
  /** Adds its output, if any, to `lines`. */
  run(radio: SimulatedRadio, words: string[], lines: string[]): void
}

const { doubleTap, longPress, swipeUp, swipeDown } = RING_KEY_CODES
const GESTURES = { double: doubleTap, long: longPress, up: swipeUp, down: swipeDown }
/**
 * Words arrive as text: "-70" becomes a number, while "3.5", "abc" and a missing word are refused.
 */
const integer = z.coerce.number().int()

function ringCommand(
  usage: string,
  description: string,
  run: (ring: SimulatedRing, words: string[], lines: string[]) => void,
): ControlCommand {
  return {
    usage: `RING ${usage}`,
    description,
    // Takes the label off, so `near desk -70` runs with the ring "desk" and the words ["-70"].
    run(radio, [label = '', ...words], lines) {
      const ring = radio.rings.get(label)
      if (ring === undefined) throw new Error(`there is no ring "${label}"`)
      run(ring, words, lines)
    },
  }
}

/**
 * A ring held by a firmware update is refused as well. Returning the ring lets callers check and
 * use it in one expression.
 */
function requireConnection(ring: SimulatedRing): SimulatedRing {
  if (ring.holder?.purpose !== 'connection') throw new Error('the ring is not connected')
  return ring
}

const press = (ring: SimulatedRing, keyCode: number) => sendFromRing(requireConnection(ring), { type: 'key', keyCode })
const release = (ring: SimulatedRing) => sendFromRing(ring, { type: 'response', parsed: RING_TOUCH_AUDIO_FINISH })

function speak(ring: SimulatedRing, keyCode: number, words: string[]): void {
  // npm runs scripts in the project's folder and names the user's own in INIT_CWD.
  const samples = readSpeech(path.resolve(process.env.INIT_CWD ?? '', words.join(' ')))
  // The file is read before the key is sent, so if reading throws, no gesture has begun.
  press(ring, keyCode)
  // The command answers "ok" while the audio is still streaming; the release follows once the
  // stream reports that it finished. A failure from here on cannot appear in the command's output.
  void streamSpeech(ring, samples).then((hasFinished) => hasFinished && release(ring))
}

function describeRing(ring: SimulatedRing) {
  const { bluetoothId, macAddress, settings, isNear, rssi, batteryPercent, chargingState, counts } = ring
  const heldFor = ring.holder?.purpose ?? null
  // Without a speech the comparison is undefined === false, so the ring counts as silent, as it
  // does after an abort.
  const isSpeaking = ring.speech?.signal.aborted === false
  return { bluetoothId, macAddress, heldFor, isNear, isSpeaking, rssi, batteryPercent, chargingState, settings, counts }
}

const COMMANDS: Readonly<Record<string, ControlCommand>> = {
  add: {
    usage: 'RING [NAME]',
    description: 'adds a ring within reach; RING is a label of your choice',
    run(radio, [label, ...name]) {
      if (label === undefined || radio.rings.has(label)) throw new Error('a ring needs a label of its own')
      // The remaining words form the name, joined by single spaces; without any, the default name
      // is used.
      radio.rings.set(label, createSimulatedRing(label, name.join(' ') || DEFAULT_VOICE_INPUT_RING_NAME))
    },
  },
  list: {
    usage: '',
    description: 'lists the rings',
    run(radio, _, lines) {
      lines.push(`radio ${radio.getState()}`)
      for (const [label, { settings, holder, isNear, batteryPercent }] of radio.rings) {
        const place =
          holder === null ? (isNear ? 'near' : 'far') : { connection: 'connected', update: 'updating' }[holder.purpose]
        lines.push(`${label}: "${settings.name}", ${place}, battery ${batteryPercent}%, firmware ${settings.firmware}`)
      }
    },
  },
  show: ringCommand('', 'prints all about a ring as JSON', (ring, _, lines) => {
    lines.push(JSON.stringify(describeRing(ring)))
  }),
  radio: {
    usage: 'on|off|denied|missing',
    description: "switches the computer's Bluetooth",
    run: (radio, [state]) => radio.setState(z.enum(['on', 'off', 'denied', 'missing']).parse(state)),
  },
  near: ringCommand('[RSSI]', 'brings it within reach, with a signal such as -70', (ring, [rssi]) => {
    // Without an argument the present signal is parsed again and so kept. A bad value throws
    // before `isNear` changes.
    ring.rssi = integer.parse(rssi ?? ring.rssi)
    ring.isNear = true
  }),
  far: ringCommand('', 'takes it out of reach', (ring) => {
    // Set before the drop, so whatever reacts to the lost connection finds the ring already out of
    // reach.
    ring.isNear = false
    dropConnection(ring)
  }),
  drop: ringCommand('', 'drops its connection once', dropConnection),
  battery: ringCommand('PERCENT [charging|full]', 'sets its battery', (ring, [percent, charger]) => {
    const chargingState = z.enum(['charging', 'full']).optional().parse(charger) ?? 'notCharging'
    // Both words are parsed before either field is set: `battery desk 120 full` changes nothing.
    // Without a second word the ring stops charging, so `battery desk 80` sets 80 and
    // 'notCharging'.
    ring.batteryPercent = integer.min(0).max(100).parse(percent)
    ring.chargingState = chargingState
  }),
  tap: ringCommand('[double|long|up|down]', 'double tap, long press or swipe', (ring, [gesture]) => {
    press(ring, GESTURES[z.enum(['double', 'long', 'up', 'down']).default('double').parse(gesture)])
  }),
  speak: ringCommand('FILE', 'double tap, plays a WAV file, releases', (ring, words) => speak(ring, doubleTap, words)),
  ask: ringCommand('FILE', 'long press, plays a WAV file, releases', (ring, words) => speak(ring, longPress, words)),
  release: ringCommand('', 'stops its audio and reports the end of the touch', (ring) => {
    // The connection is checked first, so the command fails on an unconnected ring without
    // aborting anything or sending the release.
    requireConnection(ring).speech?.abort()
    release(ring)
  }),
  lose: ringCommand('COUNT', 'loses its next audio packets', (ring, [count]) => {
    // The count replaces what is left of an earlier one rather than adding to it, so 0 cancels the
    // loss.
    ring.packetsToLose = integer.min(0).parse(count)
  }),
  set: ringCommand('SETTING VALUE', 'changes one of the settings below', (ring, [setting = '', ...value]) => {
    // The merged settings are parsed as a whole before the assignment, so a refused value leaves
    // the old ones in place. A value may have several words, as in `set desk name My Ring`.
    ring.settings = ringSettingsSchema.parse({ ...ring.settings, [setting]: value.join(' ') })
  }),
  help: {
    usage: '',
    description: 'prints this list',
    run(_radio, _words, lines) {
      for (const [name, { usage, description }] of Object.entries(COMMANDS)) {
        lines.push(`${`${name} ${usage}`.padEnd(38)}${description}`)
      }
      lines.push('', 'Settings of a ring:')
      // The list is read from the schema, so a setting added there with a description shows up
      // here.
      for (const [name, { description }] of Object.entries(ringSettingsSchema.shape)) {
        lines.push(`  ${name.padEnd(13)}${description}`)
      }
    },
  },
}

/** Returns the command's output. Its last line is "ok" or begins with "error: ". */
export function runControlCommand(radio: SimulatedRadio, line: string): string {
  const [name = '', ...words] = line.trim().split(/\s+/)
  // The own-property check keeps inherited names such as "toString" from passing as commands. An
  // empty line gives the name "" and ends in the error below.
  const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined
  if (command === undefined) return `error: there is no command "${name}"; try "help"\n`
  try {
    const lines: string[] = []
    command.run(radio, words, lines)
    return `${[...lines, 'ok'].join('\n')}\n`
  } catch (error) {
    // Just the first issue is shown, followed by the usage, so the reply to `near desk abc` ends
    // with "(near RING [RSSI])".
    if (error instanceof z.ZodError) return `error: ${error.issues[0]?.message} (${name} ${command.usage})\n`
    return `error: ${error instanceof Error ? error.message : String(error)}\n`
  }
}

import { ifft } from 'fourier-transform'
import { readChannel } from '../speech/read-channel'
import {
  addCommon,
  analyse,
  BLOCK,
  createEchoFilter,
  createFade,
  createSpectrum,
  STEP,
  subtractEcho,
} from './echo-filter'

const BYTES_PER_INSTANT = 4
const SAMPLES_PER_MS = 16
/** What is looked at together: four seconds. */
const STRETCH = 65_536

/**
 * How much later than the computer plays it a sound may be heard. On a busy computer the two tracks drift apart. The user's
 * own voice may come back from the others, too, but the microphone heard that long before.
 */
const EARLIEST = -300 * SAMPLES_PER_MS
const LATEST = 1000 * SAMPLES_PER_MS
/** How far the likeliest delay stands out from the others. Two people who speak at once reach 14, an echo mostly 20. */
const MIN_CLARITY = 15
const MIN_CLARITY_LATER = 9
const SILENT_POWER = 3e9
/** Part of the echo may be a little earlier than the likeliest delay. */
const LEAD = 10 * SAMPLES_PER_MS
const MAX_SHIFT = 30 * SAMPLES_PER_MS

interface Stretch {
  readonly pcm: Buffer
  readonly heard: Int16Array
  readonly played: Int16Array
}

async function* cutIntoStretches(sound: AsyncIterable<Buffer>): AsyncGenerator<Stretch> {
  const bytes = STRETCH * BYTES_PER_INSTANT
  function open(pcm: Buffer): Stretch {
    const whole = Buffer.concat([pcm], bytes)
    const read = (channel: number) => new Int16Array(readChannel(whole, channel, 2).buffer)
    return { pcm, heard: read(0), played: read(1) }
  }
  let held: Buffer = Buffer.alloc(0)
  for await (const pcm of sound) {
    held = Buffer.concat([held, pcm])
    for (; held.length > bytes; held = held.subarray(bytes)) yield open(held.subarray(0, bytes))
  }
  yield open(held)
}

/** Tells how much later the microphone hears what the computer plays, or null when it does not. */
function createDelayFinder() {
  const [played, heard, common] = [createSpectrum(STRETCH), createSpectrum(STRETCH), createSpectrum(STRETCH)]
  const fade = createFade(STRETCH)
  let isFound = false

  function weigh(bin: number, playedPower: number, heardPower: number): number {
    const hertz = (bin * SAMPLES_PER_MS * 1000) / STRETCH
    return hertz < 200 || hertz > 6000 ? 0 : 1 / (Math.sqrt(playedPower * heardPower) + SILENT_POWER)
  }

  return (stretch: Stretch): number | null => {
    addCommon(common, 0.5, [analyse(stretch.played, 0, fade, played), analyse(stretch.heard, 0, fade, heard)], weigh)
    const likelihood = ifft(...common, new Float64Array(STRETCH)).map(Math.abs)
    const highest = likelihood.reduce((one, other) => Math.max(one, other))
    const average = Math.sqrt(likelihood.reduce((sum, each) => sum + each * each, 0) / STRETCH)
    const at = likelihood.indexOf(highest)
    const delay = at < STRETCH / 2 ? at : at - STRETCH
    const isClear = highest > average * (isFound ? MIN_CLARITY_LATER : MIN_CLARITY)
    isFound = isClear && delay > EARLIEST && delay < LATEST
    return isFound ? delay : null
  }
}

/**
 * Takes what the computer plays (the second channel) out of what the microphone hears (the first), as in a call without
 * headphones. Where there is no echo, the sound stays as it is.
 */
export async function* removeEcho(sound: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  const findDelay = createDelayFinder()
  /** During the stretch that is cleaned, the one before and the one after it. */
  const played = new Int16Array(3 * STRETCH)
  let filter = createEchoFilter()
  let filterDelay = Number.POSITIVE_INFINITY

  function findEcho(heard: Int16Array): Float64Array {
    const echo = new Float64Array(STRETCH)
    for (let at = 0; at < STRETCH; at += STEP) {
      const end = STRETCH + at + STEP - filterDelay + LEAD
      echo.set(filter(played.subarray(end - BLOCK, end), heard.subarray(at, at + STEP)), at)
    }
    return echo
  }

  function clean({ pcm, heard }: Stretch, delay: number | null): Buffer {
    if (delay === null) return pcm
    if (Math.abs(delay - filterDelay) > MAX_SHIFT) {
      filter = createEchoFilter()
      filterDelay = delay
      // The first time it only learns.
      findEcho(heard)
    }
    const cleaned = subtractEcho(heard, findEcho(heard))
    const output = Buffer.from(pcm)
    for (let at = 0; at < pcm.length / BYTES_PER_INSTANT; at += 1) {
      const sample = Math.max(-32_768, Math.min(32_767, Math.round(cleaned[at] ?? 0)))
      output.writeInt16LE(sample, at * BYTES_PER_INSTANT)
    }
    return output
  }

  let last: { stretch: Stretch; delay: number | null } | null = null
  for await (const stretch of cutIntoStretches(sound)) {
    const delay = findDelay(stretch)
    played.copyWithin(0, STRETCH)
    played.set(stretch.played, 2 * STRETCH)
    // An echo may become clear only in the next stretch.
    if (last !== null) yield clean(last.stretch, last.delay ?? delay)
    last = { stretch, delay }
  }
  played.copyWithin(0, STRETCH)
  if (last !== null) yield clean(last.stretch, last.delay)
}

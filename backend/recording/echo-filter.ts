import { fft, ifft, type Spectrum } from 'fourier-transform'

/** The filter hears the last 128 ms of what was played, and tells the echo of it in the last 32 ms. */
export const BLOCK = 2048
export const STEP = 512
const STEP_SHARE = STEP / BLOCK
/** How much of what it has learned lasts until the next step: people move, and no two clocks run alike. */
const MEMORY = 0.998
const CHANGE = 1 - MEMORY ** 2
/** The power of an echo before anything is known of it, as a share of what was played. */
const FIRST_GUESS = 0.01

/** The power that a loudspeaker adds by its distortion, as a share of the echo. */
const DISTORTION = 0.25
const MIN_GAIN = 0.05

export const createSpectrum = (samples: number): Spectrum => [
  new Float64Array(samples / 2 + 1),
  new Float64Array(samples / 2 + 1),
]

/** Lets a sound begin and end softly. */
export const createFade = (length: number) =>
  Float64Array.from({ length }, (_, at) => Math.sin((Math.PI * (at + 0.5)) / length))

export function analyse(sound: ArrayLike<number>, from: number, fade: Float64Array, output: Spectrum): Spectrum {
  const faded = new Float64Array(fade.length)
  for (let at = 0; at < fade.length; at += 1) faded[at] = (fade[at] ?? 0) * (sound[from + at] ?? 0)
  return fft(faded, output)
}

/** Adds what two sounds have in common to a fading sum. The powers of a frequency decide how much it counts. */
export function addCommon(
  sum: Spectrum,
  memory: number,
  [played, heard]: readonly [Spectrum, Spectrum],
  weigh: (bin: number, playedPower: number, heardPower: number) => number,
): void {
  for (let bin = 0; bin < sum[0].length; bin += 1) {
    const [a = 0, b = 0, c = 0, d = 0] = [played[0][bin], played[1][bin], heard[0][bin], heard[1][bin]]
    const weight = weigh(bin, a * a + b * b, c * c + d * d)
    sum[0][bin] = memory * (sum[0][bin] ?? 0) + weight * (a * c + b * d)
    sum[1][bin] = memory * (sum[1][bin] ?? 0) + weight * (a * d - b * c)
  }
}

/**
 * Learns how the way from the loudspeaker to the microphone changes a sound, with a Kalman filter for each frequency. While
 * something else is heard, such as the user, it learns little.
 */
export function createEchoFilter() {
  const [played, echo, rest, way] = [0, 1, 2, 3].map(() => createSpectrum(BLOCK)) as [
    Spectrum,
    Spectrum,
    Spectrum,
    Spectrum,
  ]
  const samples = new Float64Array(BLOCK)
  const doubts = new Float64Array(BLOCK / 2 + 1).fill(FIRST_GUESS)
  const restPowers = new Float64Array(BLOCK / 2 + 1)

  function weigh(bin: number, playedPower: number, power: number): number {
    const [a = 0, b = 0, doubt = 0, before = 0] = [way[0][bin], way[1][bin], doubts[bin], restPowers[bin]]
    const restPower = before === 0 ? power : 0.9 * before + 0.1 * power
    const weight = doubt / (STEP_SHARE * doubt * playedPower + restPower + 1)
    restPowers[bin] = restPower
    doubts[bin] = (1 - CHANGE) * doubt * (1 - STEP_SHARE * weight * playedPower) + CHANGE * (a * a + b * b)
    return weight
  }

  /** Takes a block of what was played, and what was heard in its last step. Returns the echo in that step. */
  return (playedBlock: Int16Array, heardStep: Int16Array): Float64Array => {
    samples.set(playedBlock)
    fft(samples, played)
    for (let bin = 0; bin <= BLOCK / 2; bin += 1) {
      const [a = 0, b = 0, c = 0, d = 0] = [played[0][bin], played[1][bin], way[0][bin], way[1][bin]]
      echo[0][bin] = a * c - b * d
      echo[1][bin] = a * d + b * c
    }
    const found = ifft(...echo, samples).slice(-STEP)
    samples.fill(0)
    for (let at = 0; at < STEP; at += 1) samples[BLOCK - STEP + at] = (heardStep[at] ?? 0) - (found[at] ?? 0)
    addCommon(way, MEMORY, [played, fft(samples, rest)], weigh)
    return found
  }
}

const FADE = createFade(512)

/** Takes an echo out of what was heard. Where a frequency holds little else, what the filter cannot know goes as well. */
export function subtractEcho(heard: Int16Array, echo: Float64Array): Float64Array {
  const rest = echo.map((sample, at) => (heard[at] ?? 0) - sample)
  const cleaned = new Float64Array(rest.length)
  const [left, found] = [createSpectrum(FADE.length), createSpectrum(FADE.length)]
  for (let from = -FADE.length / 2; from < rest.length; from += FADE.length / 2) {
    analyse(rest, from, FADE, left)
    analyse(echo, from, FADE, found)
    for (let bin = 0; bin <= FADE.length / 2; bin += 1) {
      const [a = 0, b = 0, c = 0, d = 0] = [left[0][bin], left[1][bin], found[0][bin], found[1][bin]]
      const gain = Math.max(MIN_GAIN, 1 - (DISTORTION * (c * c + d * d)) / (a * a + b * b + 1))
      left[0][bin] = a * gain
      left[1][bin] = b * gain
    }
    const frame = ifft(...left, new Float64Array(FADE.length))
    for (let at = Math.max(0, -from); at < FADE.length && from + at < rest.length; at += 1)
      cleaned[from + at] = (cleaned[from + at] ?? 0) + (frame[at] ?? 0) * (FADE[at] ?? 0)
  }
  return cleaned
}

import { expect, test } from 'vitest'
import { removeEcho } from './remove-echo'

const RATE = 16_000
const SECONDS = 14

/** Syllables of noise with pauses between the words. */
function speak(seed: number): Float64Array {
  let state = seed
  return Float64Array.from({ length: SECONDS * RATE }, (_, at) => {
    state = (state * 48_271) % 2_147_483_647
    const second = at / RATE
    const loudness = Math.sin(second * (17 + seed)) > 0 && Math.sin(second * (2 + seed / 9)) > -0.3 ? 6000 : 0
    return loudness * (state / 1_073_741_823 - 1)
  })
}

const later = (sound: Float64Array, ms: number, gain: number) =>
  sound.map((_, at) => gain * (sound[at - (ms * RATE) / 1000] ?? 0))

const add = (...sounds: Float64Array[]) =>
  Float64Array.from({ length: SECONDS * RATE }, (_, at) => sounds.reduce((sum, sound) => sum + (sound[at] ?? 0), 0))

const powerOf = (sound: Float64Array) => sound.reduce((sum, sample) => sum + sample * sample, 0)

async function clean(heard: Float64Array, played: Float64Array) {
  const pcm = Buffer.from(
    Int16Array.from({ length: 2 * heard.length }, (_, at) => (at % 2 ? played : heard)[at >> 1] ?? 0).buffer,
  )
  async function* read() {
    for (let at = 0; at < pcm.length; at += 50_004) yield pcm.subarray(at, at + 50_004)
  }
  const pieces: Buffer[] = []
  for await (const piece of removeEcho(read())) pieces.push(piece)
  return { pcm, cleaned: Buffer.concat(pieces) }
}

const [user, others] = [speak(3), speak(5)]

test('takes the others out of what the microphone hears, also while the user speaks', async () => {
  const echo = add(later(others, 120, 0.4), later(others, 143, -0.2))
  const { pcm, cleaned } = await clean(add(user, echo), others)
  expect(cleaned.length).toBe(pcm.length)
  const error = user.map((sample, at) => cleaned.readInt16LE(at * 4) - sample)
  expect(powerOf(echo) / powerOf(error)).toBeGreaterThan(10)
})

test.each([
  { what: 'the user wears headphones', played: others },
  { what: 'the others hear the user from a loudspeaker', played: add(others, later(user, 400, 0.3)) },
])('changes nothing when $what', async ({ played }) => {
  const { pcm, cleaned } = await clean(user, played)
  expect(cleaned.equals(pcm)).toBe(true)
})

import { pcmToWav } from '#shared/audio/wav'

/** Sky, sun, far hills, near hills. */
const PALETTES = {
  'mill-at-dawn': ['#c9d6d3', '#e9c9a1', '#6f9a98', '#3f6d72'],
  'mill-at-dusk': ['#d5dbe8', '#f0e2c0', '#8fa3c9', '#56699b'],
  'mill-in-autumn': ['#ecd6cf', '#f6eee6', '#d0806a', '#9a4b41'],
  meadow: ['#dfe4cf', '#f2ead2', '#9db27a', '#63804a'],
  dunes: ['#e6d9c3', '#f3efe4', '#c98b5a', '#8a5a3f'],
} as const

export type PictureName = keyof typeof PALETTES
export const PICTURE_NAMES = Object.keys(PALETTES) as PictureName[]

const SAMPLE_RATE = 8000

/** A landscape as SVG. */
export function drawPicture(name: PictureName): string {
  const [sky, light, far, near] = PALETTES[name]
  const variant = PICTURE_NAMES.indexOf(name)
  const mill = `<path d="M22 52V34l7-6 7 6v18z" fill="${light}"/><path d="m20 27 18 18m0-18L20 45" stroke="${near}" stroke-width="1.6"/>`
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80" width="800" height="800">',
    `<rect width="80" height="80" fill="${sky}"/><circle cx="${58 - variant * 6}" cy="18" r="9" fill="${light}"/>`,
    `<path d="M0 ${48 + (variant % 3) * 3}c14-9 26-9 40-2s28 5 40-3v37H0z" fill="${far}"/>`,
    `<path d="M0 62c16-6 30-3 44 1s26 2 36-2v19H0z" fill="${near}"/>`,
    name.startsWith('mill') ? mill : '',
    '</svg>',
  ].join('')
}

/** A WAV file that hums in the rhythm of speech while a sentence lasts, at one pitch for each speaker. */
export function humSentences(sentences: readonly { start: number; end: number; speaker: number }[]): Uint8Array {
  const toSample = (ms: number) => Math.round((ms * SAMPLE_RATE) / 1000)
  const samples = new Int16Array(toSample(sentences.at(-1)?.end ?? 0))
  for (const { start, end, speaker } of sentences) {
    for (let index = toSample(start); index < toSample(end); index += 1) {
      const seconds = (index - toSample(start)) / SAMPLE_RATE
      const syllable = Math.sin(seconds * Math.PI * 4) ** 2
      samples[index] = 3000 * syllable * Math.sin(seconds * 2 * Math.PI * (speaker === 0 ? 220 : 147))
    }
  }
  return pcmToWav(new Uint8Array(samples.buffer), 1, SAMPLE_RATE)
}

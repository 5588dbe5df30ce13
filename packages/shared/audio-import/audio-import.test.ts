/*
 * Builds tiny MP4 and MP3 files byte by byte in memory and runs the import code on them. The
 * tables cover the choice of preparation, the check for a regular MP4 and the gapless interval;
 * the last test compares a rewritten `moov` box byte for byte.
 */
import { expect, test } from 'vitest'
import { decideAudioPreparation } from './audio-preparation'
import { rewriteMoovEditList } from './moov-edit-list'
import { readMp3Presentation } from './mp3-presentation'
import { isRegularMp4 } from './regular-mp4'

const ascii = (text: string) => [...text].map((letter) => letter.charCodeAt(0))
const uint32 = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff)
const zeros = (count: number) => Array<number>(count).fill(0)
/**
 * The length in front counts its own four bytes and the four of the type, hence the 8.
 */
const box = (type: string, ...parts: number[][]) => [
  ...uint32(parts.flat().length + 8),
  ...ascii(type),
  ...parts.flat(),
]
const sourceOf = (bytes: number[]) => ({
  size: bytes.length,
  // `slice` stops at the end of the array, so reads there come back short, as `ByteSource` allows.
  read: async (offset: number, length: number) => Uint8Array.from(bytes.slice(offset, offset + length)),
})

test.each([
  [{}, { mode: 'passthrough' }],
  [{ trackCount: 2, numberOfChannels: 6 }, { mode: 'copy' }],
  [{ aacLc: false }, { mode: 'transcode', encoding: { sampleRate: 44_100, numberOfChannels: 1, bitrate: 128_000 } }],
  [{ codec: 'mp3', sampleRate: 22_050, numberOfChannels: 2 }, { encoding: { sampleRate: 48_000, bitrate: 256_000 } }],
  [{ codec: 'flac', numberOfChannels: 6 }, { code: 'unsupported-channels' }],
  [{ codec: null }, { code: 'unknown-codec' }],
])('%j is prepared as %j', (facts, expected) => {
  // Each row changes only some facts of a mono AAC-LC file that would pass through. The `mp3` row
  // shows both derived values: 22,050 Hz becomes 48,000, and two channels give 2 × 128,000 =
  // 256,000.
  const plain = { codec: 'aac', aacLc: true, regularMp4: true, trackCount: 1, numberOfChannels: 1, sampleRate: 44_100 }
  expect(decideAudioPreparation({ ...plain, ...facts })).toMatchObject(expected)
})

const fileType = (brand: string) => box('ftyp', ascii(brand), zeros(4))
const start = [...fileType('M4A '), ...box('moov', box('trak'))]

// A length of 1 announces a 64-bit length, here 16, which is just the header. A length of 0 means
// up to the end of the file. The truncated box declares 16 bytes but has 15 left.
test.each([
  ['a plain file', [...start, ...box('mdat')], true, true],
  ['media with a 64-bit length', [...start, ...uint32(1), ...ascii('mdat'), ...zeros(4), ...uint32(16)], true, true],
  ['media that runs to the end', [...start, ...zeros(4), ...ascii('mdat'), 1, 2], true, true],
  ['QuickTime', [...fileType('qt  '), ...box('moov'), ...box('mdat')], false, true],
  ['a fragmented file', [...fileType('M4A '), ...box('moov', box('mvex')), ...box('mdat')], false, false],
  ['a file without media', start, false, false],
  ['a truncated file', [...start, ...box('mdat', zeros(8)).slice(0, -1)], false, false],
])('%s', async (_, bytes, isRegular, withQuickTime) => {
  const source = sourceOf(bytes)
  expect([await isRegularMp4(source), await isRegularMp4(source, { allowQuickTime: true })]).toEqual([
    isRegular,
    withQuickTime,
  ])
})

/** 100 stereo frames at 44.1 kHz with a delay of 576 and a padding of 1000. */
function mp3({ encoder = 'LAME', id3Size = 2 } = {}) {
  // The last three bytes pack two 12-bit numbers: 0x240 is the delay of 576 and 0x3e8 the padding
  // of 1000.
  const tag = [...ascii(encoder), ...zeros(17), 0x24, 0x03, 0xe8]
  const frame = [
    0xff,
    0xfb,
    0x90,
    0,
    ...zeros(32),
    ...ascii('Info'),
    ...uint32(1),
    ...uint32(100),
    ...tag,
    ...zeros(200),
  ]
  // The size has seven bits per byte, so 128 puts a forbidden high bit into its last byte.
  return sourceOf([...ascii('ID3'), 4, 0, 0, ...uint32(id3Size), 0, 0, ...frame])
}

// With a whole first frame, the decoder's 529 samples are added: 576 + 529 = 1105, and 100 × 1152
// - 1000 + 529 = 114,729. A first frame of 623 is short by exactly 529, so nothing is added.
test.each([
  ['a whole first frame', mp3(), 1152, [1105, 114_729]],
  ['a decoder that removed its delay', mp3(), 623, [576, 114_200]],
  ['an unknown decoder delay', mp3(), 1000, null],
  ['an unknown encoder', mp3({ encoder: 'Othr' }), undefined, null],
  ['a broken ID3 size', mp3({ id3Size: 128 }), undefined, null],
])('the gapless interval for %s', async (_, source, firstFrameCount, expected) => {
  const interval = await readMp3Presentation(source, firstFrameCount)
  expect(interval && [interval.start, interval.end].map((seconds) => Math.round(seconds * 44_100))).toEqual(expected)
})

test('the edit list replaces an old one and sets the durations of movie and track', () => {
  const header = (type: string, timescale: number, duration: number) =>
    box(type, zeros(12), uint32(timescale), uint32(duration))
  const media = box('mdia', header('mdhd', 48_000, 5))
  const trackHeader = (duration: number) => box('tkhd', zeros(20), uint32(duration))
  const track = box('trak', trackHeader(0), box('edts'), media)
  const rewrite = (...tracks: number[][]) => [
    ...rewriteMoovEditList(Uint8Array.from(box('moov', header('mvhd', 1000, 0), ...tracks)), {
      skipSeconds: 0.05,
      durationSeconds: 7200,
    }),
  ]
  // The duration counts in the movie's timescale, 7200 × 1000, and the start in the media's, 0.05
  // × 48,000 = 2400.
  const edit = box('elst', [1, 0, 0, 0], uint32(1), zeros(4), uint32(7_200_000), zeros(4), uint32(2400), [0, 1, 0, 0])
  expect(rewrite(track)).toEqual(
    box('moov', header('mvhd', 1000, 7_200_000), box('trak', trackHeader(7_200_000), media, box('edts', edit))),
  )
  // A second track makes the choice of track ambiguous, so it is refused.
  expect(() => rewrite(track, track)).toThrow('invalid-audio-metadata')
})

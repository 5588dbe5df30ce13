import { expect, test } from 'vitest'
import { encodeWavHeader, pcmToWav, wavToPcm } from './wav'

const pcm = Uint8Array.of(1, 2, 3, 4)

test('the header describes the samples', () => {
  const view = new DataView(encodeWavHeader(8, 2, 48_000).buffer)
  const numbers = [
    view.getUint32(4, true),
    view.getUint16(22, true),
    view.getUint32(28, true),
    view.getUint32(40, true),
  ]
  expect(numbers).toEqual([44, 2, 192_000, 8])
  expect(() => encodeWavHeader(2 ** 32)).toThrow(RangeError)
  expect(() => encodeWavHeader(8, 3)).toThrow(RangeError)
})

test.each([
  { file: 'its own', wav: pcmToWav(pcm), samples: pcm },
  {
    file: 'one with an odd chunk before the samples',
    wav: Uint8Array.of(
      ...pcmToWav(pcm).subarray(0, 36),
      ...[76, 73, 83, 84, 1, 0, 0, 0, 9, 0],
      ...pcmToWav(pcm).subarray(36),
    ),
    samples: pcm,
  },
  { file: 'one that was cut short', wav: pcmToWav(pcm).subarray(0, 46), samples: pcm.subarray(0, 2) },
  { file: 'an empty one', wav: pcmToWav(new Uint8Array(0)), samples: null },
  { file: 'another format', wav: new Uint8Array(60), samples: null },
])('reads the samples of $file', ({ wav, samples }) => {
  expect(wavToPcm(wav)).toEqual(samples)
})

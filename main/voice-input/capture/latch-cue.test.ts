import { expect, test } from 'vitest'
import { wavToPcm } from '#shared/audio/wav'
import { synthesizeHandsFreeLatchWav } from './latch-cue'

test('the click follows 120 ms of inaudible lead-in and ends in silence', () => {
  const wav = synthesizeHandsFreeLatchWav()
  expect(wav).toHaveLength(49_964)
  const pcm = wavToPcm(wav) as Uint8Array
  const samples = new Int16Array(pcm.slice().buffer)
  const loudest = (from: number, to: number) => Math.max(...samples.subarray(from * 2, to * 2).map(Math.abs))
  expect(loudest(0, 5760)).toBe(3)
  expect(loudest(5760, 8640)).toBeGreaterThan(5000)
  expect(loudest(8640, 12_480)).toBe(0)
})

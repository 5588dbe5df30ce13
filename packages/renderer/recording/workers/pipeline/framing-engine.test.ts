import { describe, expect, test } from 'vitest'
import { createPcmFramingEngine, type FrameStore, type FramingOptions } from './framing-engine'
import { createSampleRateNormalizer } from './sample-rate-normalizer'

const samples = (value: number, count: number) => new Int16Array(count).fill(value)

function setUp(options: Partial<FramingOptions> = {}) {
  const frames: Int16Array[] = []
  const stalled: string[] = []
  const store = {
    persistedFrameCount: () => frames.length,
    writeFrame(seq, bytes, validLength) {
      frames[seq] = new Int16Array(bytes.slice(0, validLength).buffer)
      return frames.length
    },
  } as FrameStore
  const engine = createPcmFramingEngine(store, {
    sources: ['microphone', 'system'],
    channels: 2,
    stallSamples: 9600,
    maxFrames: 1000,
    onFrame() {},
    onSourceStalled: (source) => stalled.push(source),
    ...options,
  })
  return { engine, frames, stalled }
}

test('a periodic checkpoint waits for the slower source, and a pause pads it with silence', () => {
  const { engine, frames } = setUp()
  engine.pushSamples('microphone', samples(1, 1000))
  engine.pushSamples('system', samples(2, 400))
  expect(engine.checkpoint('periodic')).toEqual({ totalFrames: 1, tailBytes: 1600 })
  expect(engine.checkpoint('pause')).toEqual({ totalFrames: 1, tailBytes: 4000 })
  expect([...(frames[0]?.subarray(798, 802) ?? [])]).toEqual([1, 2, 1, 0])
})

test('the last audio of a microphone that went away is written by the next checkpoint', () => {
  const { engine } = setUp({ sources: ['microphone'], channels: 1 })
  engine.pushSamples('microphone', samples(1, 1000))
  engine.removeSource('microphone')
  expect(engine.checkpoint('periodic')).toEqual({ totalFrames: 1, tailBytes: 2000 })
})

test('one channel holds the clipped sum of the sources', () => {
  const { engine, frames } = setUp({ channels: 1 })
  engine.pushSamples('microphone', Int16Array.of(100, 30_000, -30_000))
  engine.pushSamples('system', Int16Array.of(23, 30_000, -30_000))
  engine.drain()
  expect([...(frames[0] ?? [])]).toEqual([123, 32_767, -32_768])
})

test('a source that stalls holds the other back only briefly, however late that one joined', () => {
  const { engine, frames, stalled } = setUp()
  for (let frame = 0; frame < 100; frame++) engine.pushSamples('system', samples(2, 3200))
  for (let frame = 0; frame < 4; frame++) engine.pushSamples('microphone', samples(1, 3200))
  expect([stalled, frames.length]).toEqual([['system'], 104])
})

test('a source with repeated short dropouts does not keep more and more of the other from the disk', () => {
  const { engine, frames, stalled } = setUp()
  for (let frame = 0; frame < 100; frame++) {
    engine.pushSamples('microphone', samples(1, 3200))
    if (frame % 10 !== 5) engine.pushSamples('system', samples(2, 3200))
  }
  expect(stalled).toEqual([])
  expect(frames.length).toBeGreaterThanOrEqual(97)
})

test('a recording that ends within a frame does not count that frame as a whole one', () => {
  const isWhole: boolean[] = []
  const onFrame: FramingOptions['onFrame'] = (_seq, _bytes, whole) => void isWhole.push(whole)
  const { engine } = setUp({ sources: ['microphone'], onFrame })
  engine.pushSamples('microphone', samples(1, 5000))
  engine.drain()
  expect(isWhole).toEqual([true, false])
})

test('drops what exceeds the frame limit', () => {
  const { engine } = setUp({ maxFrames: 2 })
  engine.pushSamples('microphone', samples(1, 7000))
  engine.pushSamples('microphone', samples(1, 7000))
  expect(engine.drain()).toEqual({ totalFrames: 2, tailBytes: 0 })
})

test('refuses to resume behind the end of the file', () => {
  expect(() => setUp({ resume: { totalFrames: 1, tailBytes: 0 } })).toThrow('Confirmed recording audio is incomplete')
})

describe('normalizer', () => {
  function resample(rate: number, hertz: number, chunkLength: number): number[] {
    const normalizer = createSampleRateNormalizer()
    const second = Float32Array.from(
      { length: rate },
      (_, index) => 0.5 * Math.sin((2 * Math.PI * hertz * index) / rate),
    )
    const output: number[] = []
    for (let at = 0; at < rate; at += chunkLength) {
      output.push(...(normalizer.normalize('microphone', rate, second.subarray(at, at + chunkLength)) ?? []))
    }
    return output
  }
  const peakOf = (output: number[]) => Math.max(...output.slice(100)) / 32768

  test.each([8000, 16_000, 44_100, 48_000, 96_000])(
    'keeps length and level at %i Hz, however it is chunked',
    (rate) => {
      const output = resample(rate, 440, 128)
      expect(output).toHaveLength(16_000)
      expect(peakOf(output)).toBeCloseTo(0.5, 1)
      expect(resample(rate, 440, 1)).toEqual(output)
    },
  )

  test('keeps sound above 8 kHz from folding into speech', () => {
    expect(peakOf(resample(48_000, 12_000, 480))).toBeLessThan(0.005)
  })
})

import { expect, test } from 'vitest'
import { createMemoryJob } from './memory-job.fixture'
import type { PlatformCodecs } from './platform-codecs'
import { probeEncoderPriming } from './priming-probe'
import { writeM4a } from './transcode-job'
import { transcodePcm } from './transcode-pcm'
import { upsamplePcm3x } from './upsample'

interface FakeOptions {
  readonly priming: number
  /** The first timestamp tells the priming. */
  readonly marksPriming?: boolean
  /** The encoder breaks when it has made this many frames. */
  readonly failsAt?: number
}

/** A mono codec whose frames are their 1024 samples as they are, delayed by the priming. It works a tick late. */
function createFakeCodecs({ priming, marksPriming = false, failsAt = -1 }: FakeOptions) {
  const seen = { longestQueue: 0, openCodecs: 0 }
  class Codec {
    state = 'unconfigured'
    configure() {
      this.state = 'configured'
      seen.openCodecs += 1
    }
    close() {
      this.state = 'closed'
      seen.openCodecs -= 1
    }
  }
  class AudioData {
    readonly samples: number[]
    constructor({ data }: { data: Int16Array }) {
      this.samples = [...data]
    }
    close() {}
  }
  class AudioEncoder extends Codec {
    encodeQueueSize = 0
    ondequeue = () => {}
    #held: number[] = new Array(priming).fill(0)
    #frames = 0
    #work = Promise.resolve()
    readonly #init
    constructor(init: { output(chunk: object, metadata?: object): void; error(error: Error): void }) {
      super()
      this.#init = init
    }
    encode({ samples }: AudioData) {
      seen.longestQueue = Math.max(seen.longestQueue, ++this.encodeQueueSize)
      this.#work = this.#work.then(() => new Promise((resolve) => setTimeout(resolve))).then(() => this.#take(samples))
    }
    flush = () => this.#work
    #take(samples: number[]) {
      this.#held.push(...samples)
      for (; this.#held.length >= 1024 && this.state === 'configured'; this.#frames += 1) {
        if (this.#frames === failsAt) return this.#init.error(new Error('The codec was reclaimed'))
        const frame = Int16Array.from(this.#held.splice(0, 1024))
        const timestamp = ((this.#frames * 1024 - (marksPriming ? priming : 0)) / 48_000) * 1e6
        const copyTo = (target: Uint8Array) => target.set(new Uint8Array(frame.buffer))
        const metadata = this.#frames === 0 ? { decoderConfig: { description: Uint8Array.of(0x11, 0x88) } } : {}
        this.#init.output({ frame, timestamp, byteLength: 2048, copyTo }, metadata)
      }
      this.encodeQueueSize -= 1
      this.ondequeue()
    }
  }
  class AudioDecoder extends Codec {
    readonly decode
    constructor({ output }: { output(block: object): void }) {
      super()
      this.decode = ({ frame }: { frame: Int16Array }) =>
        output({
          numberOfFrames: 1024,
          close() {},
          copyTo: (plane: Float32Array) => plane.set([...frame].map((value) => value / 32768)),
        })
    }
    async flush() {}
  }
  return { codecs: { AudioData, AudioEncoder, AudioDecoder } as unknown as PlatformCodecs, seen }
}

function readEditList(file: Uint8Array) {
  const bytes = Buffer.from(file)
  const at = bytes.indexOf('elst') + 12
  const media = new Int16Array(file.slice(bytes.indexOf('mdat') + 4).buffer)
  return { duration: bytes.readUInt32BE(at), priming: bytes.readUInt32BE(at + 4), media }
}

test.each([
  { priming: 2112, marksPriming: false },
  { priming: 1024, marksPriming: true },
])('presents exactly the recording after a priming of $priming, also across two reads', async (options) => {
  const samples = Int16Array.from({ length: 530_000 }, (_, index) => 3 * (index % 9000))
  const { codecs, seen } = createFakeCodecs(options)
  const { job, output } = createMemoryJob(samples, 1)
  await transcodePcm(job, codecs)

  const { duration, priming, media } = readEditList(output.bytes)
  const expected = upsamplePcm3x(samples, 1, null, new Int16Array(3 * samples.length))
  expect([duration, priming]).toEqual([expected.length, options.priming])
  expect(expected.findIndex((sample, index) => sample !== media[priming + index])).toBe(-1)
  expect([output.end, output.progress.at(-1), seen]).toEqual(['finalized', 1, { longestQueue: 5, openCodecs: 0 }])
})

test('an encoder that breaks midway fails the job with its error and leaves no file', async () => {
  const { codecs, seen } = createFakeCodecs({ priming: 0, failsAt: 100 })
  const { job, output } = createMemoryJob(new Int16Array(200_000), 1)
  await expect(transcodePcm(job, codecs)).rejects.toThrow('The codec was reclaimed')
  expect([output.end, seen.openCodecs]).toEqual(['aborted', 0])
})

test('the probe gives no answer without a decoder, or for a priming beyond its search', async () => {
  const { codecs } = createFakeCodecs({ priming: 5000 })
  expect(await probeEncoderPriming(codecs, 1)).toBeNull()
  expect(await probeEncoderPriming({ ...codecs, AudioDecoder: undefined }, 1)).toBeNull()
})

test('interpolates each channel by itself', () => {
  const raise = (input: number[], channels: number, next: number[] | null) => [
    ...upsamplePcm3x(Int16Array.from(input), channels, next && Int16Array.from(next), new Int16Array(12)),
  ]
  expect(raise([0, 300], 1, null)).toEqual([0, 100, 200, 300, 300, 300])
  expect(raise([0, 30], 2, [3, -30])).toEqual([0, 30, 1, 10, 2, -10])
  expect(() => raise([1, 2, 3], 2, null)).toThrow('incomplete PCM frame')
})

test.each([
  { frames: 1200 * 16_000, end: 'finalized', order: ['moov', 'mdat'] },
  { frames: 1200 * 16_000 + 1, end: 'relocated', order: ['mdat', 'moov'] },
])('$frames frames are written in small pieces, with the boxes in the order $order', async ({ frames, end, order }) => {
  const { job, output } = createMemoryJob(new Int16Array(frames), 1)
  await writeM4a(job, async (aac) => {
    aac.begin({ sampleRate: 16_000, audioSpecificConfig: Uint8Array.of(0x14, 0x08), primingSamples: 1024 })
    for (let count = 0; count < frames / 1024 + 3; count += 1)
      await aac.addPacket(new Uint8Array(70).fill(1 + (count % 200)))
  })
  const file = Buffer.from(output.bytes)
  const second = file.readUInt32BE(0)
  const third = second + file.readUInt32BE(second)
  const secondChunk = file.readUInt32BE(file.indexOf('stco') + 16)
  expect([second, third].map((at) => file.toString('latin1', at + 4, at + 8))).toEqual(order)
  expect([third + file.readUInt32BE(third), file[secondChunk - 1], file[secondChunk]]).toEqual([file.length, 64, 65])
  expect([output.end, output.largestWrite]).toEqual([end, 512 * 1024])
})

test('refuses a recording without samples', async () => {
  const { job, output } = createMemoryJob(new Int16Array(1), 2)
  await expect(transcodePcm(job, createFakeCodecs({ priming: 0 }).codecs)).rejects.toThrow('no audio samples')
  expect(output.end).toBe('aborted')
})

import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { TranscodeJobInput } from './transcode-job'

/** A transcode job that reads from and writes to memory. */
export function createMemoryJob(samples: Int16Array<ArrayBuffer>, channels: PcmChannels) {
  const output = { bytes: new Uint8Array(), largestWrite: 0, end: 'open', progress: [] as number[] }
  const job: TranscodeJobInput = {
    onProgress: (fraction) => output.progress.push(fraction),
    pcm: { channels, byteLength: samples.byteLength, read: async (start, end) => samples.slice(start / 2, end / 2) },
    sink: {
      async writeOut(offset, bytes) {
        const grown = new Uint8Array(Math.max(output.bytes.length, offset + bytes.length))
        grown.set(output.bytes)
        grown.set(bytes, offset)
        Object.assign(output, { bytes: grown, largestWrite: Math.max(output.largestWrite, bytes.length) })
      },
      async finalize({ fastStartRelocate }) {
        output.end = fastStartRelocate ? 'relocated' : 'finalized'
        return { byteLength: output.bytes.length, fastStartRelocated: fastStartRelocate }
      },
      async abort() {
        output.end = 'aborted'
      },
    },
  }
  return { job, output }
}

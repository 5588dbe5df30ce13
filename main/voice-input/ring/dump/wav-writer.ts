import { createWriteStream } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { finished } from 'node:stream/promises'
import { encodeWavHeader } from '#shared/audio/wav'
import { RING_AUDIO_SAMPLE_RATE } from '#shared/ring-domain/ring-events'
import { pcm16ToLittleEndianBuffer } from '../ports'

export type WavWriter = ReturnType<typeof createFaultTolerantWavWriter>

const buildRingWavHeader = (sampleCount: number) => encodeWavHeader(sampleCount * 2, 1, RING_AUDIO_SAMPLE_RATE)

/** Never blocks or throws. The header claims no samples until `close` corrects it. */
export function createFaultTolerantWavWriter(
  file: string,
  onFault: (phase: 'write' | 'close', error: unknown) => void,
) {
  const stream = createWriteStream(file, { mode: 0o600 })
  const isWritten = finished(stream).then(
    () => true,
    (error: unknown) => void onFault('write', error),
  )
  let sampleCount = 0
  stream.write(buildRingWavHeader(0))

  return {
    write(samples: Int16Array): void {
      if (!stream.writable) return
      sampleCount += samples.length
      stream.write(pcm16ToLittleEndianBuffer(samples))
    },
    async close(): Promise<void> {
      stream.end()
      if (!(await isWritten)) return
      await writeFile(file, buildRingWavHeader(sampleCount), { flag: 'r+' }).catch((error) => onFault('close', error))
    },
  }
}

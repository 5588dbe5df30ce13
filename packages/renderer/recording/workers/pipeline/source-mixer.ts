import { FRAME_SAMPLES, type PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { SourceName } from '../../engine/session/session-state'

interface SourceBuffer {
  /** Only a producing source holds the mix back. */
  status: 'warming' | 'producing' | 'removed'
  samples: Int16Array
  delivered: number
  /** The leading count at this source's last delivery. */
  lastDeliveryMark: number
}

export interface SourceMixerOptions {
  readonly sources: readonly SourceName[]
  readonly channels: PcmChannels
  readonly stallSamples: number
  onSourceStalled(source: SourceName): void
}

export function concatSamples(first: Int16Array, second: Int16Array): Int16Array {
  const joined = new Int16Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}

/** Buffers the sources, aligns them by sample count and interleaves them. */
export function createSourceMixer({ sources, channels, stallSamples, onSourceStalled }: SourceMixerOptions) {
  const buffers = new Map<SourceName, SourceBuffer>()
  let leadingCount = 0

  function restore(source: SourceName): void {
    const buffer = buffers.get(source)
    if (buffer?.status === 'removed') buffer.status = 'warming'
  }

  function attach(source: SourceName): void {
    if (buffers.has(source)) restore(source)
    else
      buffers.set(source, {
        status: 'warming',
        samples: new Int16Array(),
        delivered: 0,
        lastDeliveryMark: leadingCount,
      })
  }

  function push(source: SourceName, samples: Int16Array): void {
    const buffer = buffers.get(source)
    if (buffer === undefined) throw new Error(`Unconfigured PCM source: ${source}`)
    if (samples.length === 0) return
    buffer.delivered += samples.length
    // A source that joins late counts from the present. Otherwise a stall of the leader would go unnoticed,
    // and hold this source's audio in memory, for as long as this source had been absent.
    if (buffer.status !== 'producing') buffer.delivered = Math.max(buffer.delivered, leadingCount)
    leadingCount = Math.max(leadingCount, buffer.delivered)
    buffer.lastDeliveryMark = leadingCount
    buffer.status = 'producing'
    buffer.samples = concatSamples(buffer.samples, samples)

    for (const [name, other] of buffers) {
      if (other.status !== 'producing' || leadingCount - other.lastDeliveryMark < stallSamples) continue
      other.status = 'warming'
      onSourceStalled(name)
    }
  }

  /** Takes up to one frame. Silence stands in for the samples that a source lacks. */
  function take(instants: number): Int16Array {
    const count = Math.min(instants, FRAME_SAMPLES)
    const block = new Int16Array(count * channels)
    for (const [name, buffer] of buffers) {
      const channel = channels === 2 && name === 'system' ? 1 : 0
      const slice = buffer.samples.subarray(0, count)
      for (let instant = 0; instant < slice.length; instant++) {
        const at = instant * channels + channel
        block[at] = Math.max(-32768, Math.min(32767, (block[at] ?? 0) + (slice[instant] ?? 0)))
      }
      buffer.samples = buffer.samples.subarray(slice.length)
    }
    return block
  }

  const bufferedCount = () => Math.max(0, ...[...buffers.values()].map(({ samples }) => samples.length))

  for (const source of sources) attach(source)

  return {
    attach,
    restore,
    push,
    take,
    remove(source: SourceName): void {
      const buffer = buffers.get(source)
      if (buffer) buffer.status = 'removed'
    },
    isRemoved: (source: SourceName) => buffers.get(source)?.status === 'removed',
    bufferedCount,
    /**
     * What can be mixed without padding a producing source. Dropouts and clock drift add up, though: a source that has
     * fallen too far behind is padded, or the other's audio would wait in memory, where a crash loses it. So would the
     * last audio of a microphone that went away, when no other source is left.
     */
    alignedCount(): number {
      const present = [...buffers.values()].filter(({ status }) => status !== 'removed')
      if (present.length === 0) return bufferedCount()
      const producing = present.filter(({ status }) => status === 'producing')
      if (producing.length === 0) return 0
      const counts = producing.map(({ samples }) => samples.length)
      const [least, most] = [Math.min(...counts), Math.max(...counts)]
      return most - least > stallSamples ? most : least
    },
  }
}

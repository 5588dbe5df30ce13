import { BYTES_PER_SAMPLE, FRAME_SAMPLES } from '#shared/recording-domain/storage/pcm-geometry'
import type { SourceName } from '../../engine/session/session-state'
import type { PipelineBoundary } from './pipeline-messages'
import { concatSamples, createSourceMixer, type SourceMixerOptions } from './source-mixer'

export interface FrameStore {
  /** With a valid length the payload ends after that many bytes. Returns the store's frame count. */
  writeFrame(seq: number, bytes: Uint8Array, validLength?: number): number
  /** Never extends the payload. */
  truncateFrames(count: number): void
  /** A short last frame counts as one. */
  persistedFrameCount(): number
  readFrame(seq: number): Uint8Array | null
  /** Makes everything written so far durable. */
  flush(): Promise<void>
  close(): Promise<void>
}

export interface FramingOptions extends SourceMixerOptions {
  readonly maxFrames: number
  readonly resume?: PipelineBoundary
  /** Only the last frame can be short. */
  onFrame(seq: number, bytes: Uint8Array<ArrayBuffer>, isWhole: boolean): void
}

/** A periodic checkpoint never pads a producing source with silence; the others write everything that is buffered. */
export type CheckpointMode = 'periodic' | 'pause' | 'explicit'

/** Cuts the store back to the confirmed audio, and returns the samples of its short last frame. */
function reopenTail(store: FrameStore, { totalFrames, tailBytes }: PipelineBoundary): Int16Array {
  if (totalFrames > store.persistedFrameCount()) throw new Error('Confirmed recording audio is incomplete')
  const frame = tailBytes === 0 ? new Uint8Array() : store.readFrame(totalFrames - 1)
  if (frame === null || frame.length < tailBytes) throw new Error('Confirmed recording tail is unavailable')
  store.truncateFrames(totalFrames)
  return new Int16Array(frame.slice(0, tailBytes).buffer)
}

/** Mixes the sources into frames of 200 ms, and writes each frame to the store before announcing it. */
export function createPcmFramingEngine(store: FrameStore, options: FramingOptions) {
  const { channels, maxFrames, resume, onFrame } = options
  if (!Number.isInteger(maxFrames) || maxFrames <= 0) {
    throw new RangeError('Framing engine maxFrames must be a positive integer')
  }
  const frameLength = FRAME_SAMPLES * channels
  const mixer = createSourceMixer(options)
  /** Mixed samples that do not fill a frame yet. */
  let tail = resume ? reopenTail(store, resume) : new Int16Array()
  let persistedTailBytes = resume?.tailBytes ?? 0
  let nextSeq = resume ? resume.totalFrames - Math.sign(resume.tailBytes) : store.persistedFrameCount()
  let drainedAt: PipelineBoundary | null = null
  let isOpen = true

  const capacity = () => Math.max(0, (maxFrames - nextSeq) * frameLength - tail.length)

  function persistedBoundary(): PipelineBoundary {
    return { totalFrames: nextSeq + Math.sign(persistedTailBytes), tailBytes: persistedTailBytes }
  }

  function nextFrameBytes(): Uint8Array<ArrayBuffer> {
    const frame = new Int16Array(frameLength)
    frame.set(tail.subarray(0, frameLength))
    return new Uint8Array(frame.buffer)
  }

  function writeWholeFrames(): void {
    while (tail.length >= frameLength) {
      const seq = nextSeq
      const bytes = nextFrameBytes()
      if (store.writeFrame(seq, bytes) <= seq) throw new Error(`PCM store did not persist frame ${seq}`)
      tail = tail.subarray(frameLength)
      nextSeq += 1
      persistedTailBytes = 0
      onFrame(seq, bytes, true)
    }
  }

  /** The frame number stays, so the frame is written again as it grows. */
  function writeTail(): void {
    const tailBytes = tail.length * BYTES_PER_SAMPLE
    if (tailBytes === persistedTailBytes) return
    if (store.writeFrame(nextSeq, nextFrameBytes(), tailBytes) <= nextSeq)
      throw new Error('PCM store did not persist tail')
    persistedTailBytes = tailBytes
  }

  function mixWhile(countInstants: () => number, minimum: number): void {
    while (countInstants() >= minimum) {
      tail = concatSamples(tail, mixer.take(countInstants()).subarray(0, capacity()))
      writeWholeFrames()
    }
  }

  function checkpoint(mode: CheckpointMode): PipelineBoundary {
    if (drainedAt) return drainedAt
    writeWholeFrames()
    mixWhile(mode === 'periodic' ? mixer.alignedCount : mixer.bufferedCount, 1)
    writeTail()
    return persistedBoundary()
  }

  return {
    checkpoint,
    persistedBoundary,
    attachSource: mixer.attach,
    restoreSource: mixer.restore,
    pushSamples(source: SourceName, samples: Int16Array): void {
      if (!isOpen || mixer.isRemoved(source)) return
      if (drainedAt) throw new Error('Cannot push PCM after framing engine drain')
      if (capacity() === 0) return
      mixer.push(source, samples)
      mixWhile(mixer.alignedCount, FRAME_SAMPLES)
    },
    removeSource(source: SourceName): void {
      mixer.remove(source)
      if (!drainedAt) mixWhile(mixer.alignedCount, FRAME_SAMPLES)
    },
    setGate(open: boolean): void {
      isOpen = open
    },
    drain(): PipelineBoundary {
      if (drainedAt) return drainedAt
      drainedAt = checkpoint('pause')
      if (tail.length > 0) onFrame(nextSeq, nextFrameBytes(), false)
      return drainedAt
    },
  }
}

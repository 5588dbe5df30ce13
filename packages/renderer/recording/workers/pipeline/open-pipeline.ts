/*
 * Carries samples through the rate normalizer into the framing engine, which mixes them, cuts them
 * into frames, writes these to the store and reports them through `post`. Closing the gate or
 * removing a source reaches both normalizer and engine, because each keeps its own state for it.
 * Flush and close first take a boundary from the engine and then sync the store, so
 * "frames-flushed" covers only audio written before that sync. Calls must not overlap, since a
 * store may forbid writes during a flush.
 */
import { MAX_RECORDING_FRAMES, SOURCE_STALL_SAMPLES } from '../../engine/limits'
import type { SourceName } from '../../engine/session/session-state'
import { type CheckpointMode, createPcmFramingEngine, type FrameStore } from './framing-engine'
import { createLevelMeter } from './level-meter'
import type { OpenPipelineMessage, PcmMessage, PipelineBoundary, PipelineOutbound } from './pipeline-messages'
import { createSampleRateNormalizer } from './sample-rate-normalizer'

export type PostToPage = (message: PipelineOutbound, transfer?: Transferable[]) => void

export type Pipeline = ReturnType<typeof createPipeline>

/** One recording's path from the sources' samples to its store. */
export function createPipeline(store: FrameStore, request: OpenPipelineMessage, post: PostToPage) {
  const normalizer = createSampleRateNormalizer()
  const meterFor = (source: SourceName) => createLevelMeter((rms, peak) => post({ type: 'level', source, rms, peak }))
  const meters = { microphone: meterFor('microphone'), system: meterFor('system') }
  // With a resume point this already cuts the store back, and it throws if the store holds less
  // than was confirmed.
  const engine = createPcmFramingEngine(store, {
    sources: request.sources.map(({ source }) => source),
    channels: request.channels,
    resume: request.resume,
    stallSamples: SOURCE_STALL_SAMPLES,
    maxFrames: MAX_RECORDING_FRAMES,
    onFrame(seq, { buffer }, isWhole) {
      // The transfer detaches the buffer, so the store must have written or copied the bytes
      // before this runs.
      post({ type: 'frame', seq, buffer }, [buffer])
      // The clock counts whole frames. With a short one it would run ahead, and go back when the recording ends.
      if (isWhole) post({ type: 'frames-persisted', upToSeq: seq })
    },
    onSourceStalled: (source) => post({ type: 'source-stalled', source }),
  })
  let flushed = engine.persistedBoundary()

  async function makeDurable(boundary: PipelineBoundary): Promise<void> {
    await store.flush()
    // The sync above runs even for an unchanged boundary, as a resume may have truncated the
    // store. Only the message is left out.
    if (boundary.totalFrames === flushed.totalFrames && boundary.tailBytes === flushed.tailBytes) return
    flushed = boundary
    // Two whole frames and a tail of 640 bytes make a boundary of 3 frames, so upToSeq is 2, the
    // short frame itself.
    post({ type: 'frames-flushed', upToSeq: boundary.totalFrames - 1, tailBytes: boundary.tailBytes })
  }

  return {
    attachSource: engine.attachSource,
    restoreSource: engine.restoreSource,
    removeSource(source: SourceName): void {
      normalizer.resetSource(source)
      engine.removeSource(source)
    },
    push(message: PcmMessage): void {
      const { source, buffer } = message
      // 16-bit samples skip the normalizer, so the engine's own gate has to drop them. The shift
      // leaves out an odd last byte, on which Int16Array would throw: 7 bytes give 3 samples.
      const samples =
        message.type === 'pcm'
          ? normalizer.normalize(source, message.sampleRate, new Float32Array(buffer))
          : new Int16Array(buffer, 0, buffer.byteLength >> 1)
      if (samples !== null) {
        engine.pushSamples(source, samples)
        meters[source](samples)
      }
      post({ type: 'pcm-consumed', byteLength: buffer.byteLength })
    },
    setGate(open: boolean): void {
      normalizer.setGate(open)
      engine.setGate(open)
    },
    flush: (mode: CheckpointMode) => makeDurable(engine.checkpoint(mode)),
    /** May be called again after it failed. */
    async close(): Promise<PipelineBoundary> {
      // Once drained, the engine returns the same boundary again, so a repeated close only syncs
      // and closes.
      await makeDurable(engine.drain())
      await store.close()
      return flushed
    },
  }
}

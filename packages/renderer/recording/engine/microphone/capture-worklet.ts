import { abortable } from '#shared/async/abortable'
import { createDeferred } from '#shared/async/deferred'
import workletUrl from '../../workers/capture-frames.worklet?worker&url'
import { assertSampleRate } from '../../workers/pipeline/sample-rate-normalizer'
import { createNamedError, errorMessageOf, errorNameOf } from '../recording-failure'
import type { ReadPath, ReadPathOptions } from './track-reader'

/** Reads the stream through an audio worklet, where there is no track reader. Its chunks carry no timestamps. */
export async function runCaptureWorklet(stream: MediaStream, options: ReadPathOptions): Promise<ReadPath> {
  const { signal, sink, reporter } = options
  reporter.breadcrumb('mic-capture-stage', { stage: 'audio-context' })
  const context = new AudioContext()
  const listening = new AbortController()
  const firstSamples = createDeferred()

  function onMessage({ data }: MessageEvent<unknown>): void {
    if (data instanceof ArrayBuffer) {
      sink.onChunk({ sampleRate: context.sampleRate, samples: new Float32Array(data) })
      firstSamples.resolve()
    } else {
      sink.onError(createNamedError(errorNameOf(data, 'Error'), errorMessageOf(data)))
    }
  }

  async function close(): Promise<void> {
    listening.abort()
    if (context.state !== 'closed') await context.close()
  }

  try {
    assertSampleRate(context.sampleRate)
    await abortable(context.audioWorklet.addModule(workletUrl), signal)
    const node = new AudioWorkletNode(context, 'capture-frames')
    node.port.addEventListener('message', onMessage, { signal: listening.signal })
    node.port.start()
    // Only a graph that reaches the output runs; the gain keeps it silent.
    const mute = new GainNode(context, { gain: 0 })
    context.createMediaStreamSource(stream).connect(node).connect(mute).connect(context.destination)

    await abortable(context.resume(), signal)
    const reportState = () => sink.onTrackStatus(context.state === 'running' ? 'unmuted' : 'muted')
    context.addEventListener('statechange', reportState, { signal: listening.signal })
    await abortable(firstSamples.promise, signal)
    if (context.state !== 'running')
      throw createNamedError('NotReadableError', 'Microphone audio context is not running')
    return { close }
  } catch (error) {
    await close()
    throw error
  }
}

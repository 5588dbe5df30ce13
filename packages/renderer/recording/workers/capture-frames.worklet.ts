// Runs on the audio rendering thread, whose globals the DOM types do not describe.
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

/** Posts every render quantum to the page as mono samples. */
class CaptureFramesProcessor extends AudioWorkletProcessor {
  process([channels = []]: Float32Array[][]): boolean {
    try {
      const mono = channels[0]?.map(
        (_, index) => channels.reduce((sum, channel) => sum + (channel[index] ?? 0), 0) / channels.length,
      )
      if (mono?.length) this.port.postMessage(mono.buffer, [mono.buffer])
      return true
    } catch (error) {
      const { name, message } = error instanceof Error ? error : { name: 'Error', message: String(error) }
      this.port.postMessage({ type: 'worklet-error', name, message })
      return false
    }
  }
}

registerProcessor('capture-frames', CaptureFramesProcessor)

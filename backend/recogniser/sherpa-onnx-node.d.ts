/** The part of the native speech library that this process uses; the package has no types of its own. */
declare module 'sherpa-onnx-node' {
  interface Waveform {
    readonly samples: Float32Array
    readonly sampleRate: number
  }

  interface OfflineStream {
    acceptWaveform(waveform: Waveform): void
    setOption(name: 'max_tokens_per_second' | 'top_k_langs', value: string): void
  }

  interface OfflineResult {
    readonly text: string
    readonly lang: string
    /** As many as `top_k_langs` asks for, where the language is to be found out. */
    readonly lang_probs?: readonly { readonly lang: string; readonly prob: number }[]
    /** In seconds, like the durations. Absent when nothing was heard. */
    readonly segment_timestamps?: readonly number[]
    readonly segment_durations?: readonly number[]
    readonly segment_texts?: readonly string[]
  }

  interface OfflineRecognizerConfig {
    readonly featConfig: { readonly sampleRate: number; readonly featureDim: number }
    readonly modelConfig: {
      readonly whisper: {
        readonly encoder: string
        readonly decoder: string
        /** Empty to find it out. An unknown one ends the process. */
        readonly language: string
        readonly task: 'transcribe'
        readonly enableSegmentTimestamps: 1
      }
      readonly tokens: string
      readonly numThreads: number
    }
  }

  export class OfflineRecognizer {
    constructor(config: OfflineRecognizerConfig)
    createStream(): OfflineStream
    setConfig(config: OfflineRecognizerConfig): void
    decodeAsync(stream: OfflineStream): Promise<OfflineResult>
  }

  interface VadConfig {
    readonly sileroVad: {
      readonly model: string
      readonly threshold: number
      readonly minSilenceDuration: number
      readonly minSpeechDuration: number
      readonly maxSpeechDuration: number
      readonly windowSize: number
    }
    readonly sampleRate: number
    readonly numThreads: number
  }

  export class Vad {
    constructor(config: VadConfig, bufferSizeInSeconds: number)
    acceptWaveform(samples: Float32Array): void
    isDetected(): boolean
    isEmpty(): boolean
    pop(): void
  }
}

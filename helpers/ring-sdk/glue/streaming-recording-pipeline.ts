export interface PcmSink {
  write(samples: Int16Array): void
  finish(): Promise<void>
  abort(): Promise<void>
}

export interface StreamingRecordingOptions {
  readonly sampleRate: number
  readonly channels: 1
  readonly encoder: PcmSink
  /** The microphone's offset is learnt over `warmupMs`, and then followed at that pace. */
  readonly enhancerOptions: { readonly warmupMs: number }
}

/** Removes a microphone's constant offset, which would show as a level in silence. It holds no audio back. */
export class StreamingRecordingPipeline {
  private readonly encoder: PcmSink
  private readonly warmupSamples: number
  private sampleCount = 0
  private offset = 0

  constructor({ sampleRate, encoder, enhancerOptions }: StreamingRecordingOptions) {
    this.encoder = encoder
    this.warmupSamples = Math.max(1, (sampleRate * enhancerOptions.warmupMs) / 1000)
  }

  push(samples: Int16Array): void {
    const enhanced = samples.map((sample) => {
      this.sampleCount += 1
      this.offset += (sample - this.offset) / Math.min(this.sampleCount, this.warmupSamples)
      return Math.max(-32_768, Math.min(32_767, Math.round(sample - this.offset)))
    })
    this.encoder.write(enhanced)
  }

  finish(): Promise<void> {
    return this.encoder.finish()
  }

  abort(): Promise<void> {
    return this.encoder.abort()
  }
}

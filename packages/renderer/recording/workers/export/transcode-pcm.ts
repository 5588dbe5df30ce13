import { transcodeWithFallbackEncoder } from './fallback-engine'
import type { PlatformCodecs } from './platform-codecs'
import { transcodeWithPlatformEncoder } from './platform-engine'
import { probeEncoderPriming } from './priming-probe'
import type { TranscodeJobInput, TranscodeResult } from './transcode-job'

/**
 * Makes an M4A file of 16 kHz PCM, in a worker. The platform's encoder is used when it works and its priming is known:
 * otherwise the file would not have the recording's exact length.
 */
export async function transcodePcm(
  job: TranscodeJobInput,
  codecs: PlatformCodecs = globalThis,
): Promise<TranscodeResult> {
  const primingSamples = await probeEncoderPriming(codecs, job.pcm.channels)
  if (primingSamples === null) return transcodeWithFallbackEncoder(job)
  return transcodeWithPlatformEncoder(job, { codecs, primingSamples })
}

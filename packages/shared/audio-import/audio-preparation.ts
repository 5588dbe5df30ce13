/**
 * Decides from a file's codec, container and tracks whether it is passed through, copied,
 * transcoded or refused. The order of the checks matters: AAC-LC is settled before the channels
 * are looked at, so six channels of AAC-LC are copied while six channels of FLAC are refused.
 */
export interface AudioSourceFacts {
  readonly codec: string | null
  readonly aacLc: boolean
  readonly regularMp4: boolean
  readonly trackCount: number
  readonly numberOfChannels: number
  readonly sampleRate: number
}

export interface AacEncoding {
  readonly sampleRate: number
  readonly numberOfChannels: number
  readonly bitrate: number
}

export type AudioPreparation =
  | { readonly mode: 'passthrough' }
  | { readonly mode: 'copy' }
  | { readonly mode: 'transcode'; readonly encoding: AacEncoding }
  | { readonly mode: 'unsupported'; readonly code: 'unknown-codec' | 'unsupported-channels' }

const BITRATE_PER_CHANNEL = 128_000

/** The least work that makes a file one AAC-LC track in a plain MP4, which is what the backend takes. */
export function decideAudioPreparation(facts: AudioSourceFacts): AudioPreparation {
  const { codec, numberOfChannels } = facts
  // An empty codec name is treated like null.
  if (!codec) return { mode: 'unsupported', code: 'unknown-codec' }
  if (codec === 'aac' && facts.aacLc)
    return facts.regularMp4 && facts.trackCount === 1 ? { mode: 'passthrough' } : { mode: 'copy' }
  if (numberOfChannels !== 1 && numberOfChannels !== 2) return { mode: 'unsupported', code: 'unsupported-channels' }
  // Any rate but 44,100 becomes 48,000, so a source at 22,050 is raised.
  const sampleRate = facts.sampleRate === 44_100 ? 44_100 : 48_000
  return {
    mode: 'transcode',
    encoding: { sampleRate, numberOfChannels, bitrate: BITRATE_PER_CHANNEL * numberOfChannels },
  }
}

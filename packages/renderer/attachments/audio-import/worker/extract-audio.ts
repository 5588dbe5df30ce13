/*
 * Turns the audio of a file into a passthrough, a packet copy or an AAC encoding, as
 * `decideAudioPreparation` rules on the facts that `withSource` gathers. For the last two, a
 * `Plan` is made first, then the target is opened, `convert` fills it, and `readEdit` tells which
 * part of the output to play. That order matters, because a transcode learns its length only while
 * it runs. The result is opened once more and must itself qualify for passthrough. Failures travel
 * as exceptions and become an outcome in `extractAudioForImport`.
 */
import {
  ALL_FORMATS,
  AudioSampleSink,
  BlobSource,
  Conversion,
  type ConversionAudioOptions,
  type ConversionOptions,
  Input,
  type InputAudioTrack,
  MP4,
} from 'mediabunny'
import { type AacEncoding, type AudioSourceFacts, decideAudioPreparation } from '#shared/audio-import/audio-preparation'
import type { ByteSource } from '#shared/audio-import/byte-source'
import type { AudioEdit } from '#shared/audio-import/moov-edit-list'
import { type Mp3Presentation, readMp3Presentation } from '#shared/audio-import/mp3-presentation'
import { isRegularMp4 } from '#shared/audio-import/regular-mp4'
import type { ExtractedAudio, ExtractFailureCode, ExtractOutcome } from '../extract-messages'
import { AAC_LC, prepareAacEncoder, qualityOf } from './aac-encoder'
import type { ImportOutputTarget } from './output-target'

export interface ExtractOptions {
  onProgress(fraction: number): void
  /**
   * Called at most once, and not at all for a passthrough.
   */
  makeTarget(): Promise<ImportOutputTarget>
}

/**
 * Usable only inside the `withSource` callback, since `input` is disposed when that ends.
 */
interface Source {
  readonly file: Blob
  readonly input: Input
  readonly track: InputAudioTrack
  readonly facts: AudioSourceFacts
}

/** How one mode converts, and the edit that is known once it has. */
interface Plan {
  readonly audio: ConversionAudioOptions
  readonly trim?: ConversionOptions['trim']
  /**
   * The rate the result must show when it is opened again: the source's own for a copy, the
   * encoder's for a transcode.
   */
  readonly sampleRate: number
  readEdit(): Promise<AudioEdit>
}

const DISCARD_CODES: Readonly<Record<string, ExtractFailureCode>> = {
  undecodable_source_codec: 'undecodable-codec',
  unknown_source_codec: 'unknown-codec',
  no_encodable_target_codec: 'encoder-unavailable',
}

/**
 * Only errors of this class keep their code on the way out. Others end as "storage-unavailable" or
 * "extract-failed".
 */
class ExtractFailure extends Error {
  readonly code: ExtractFailureCode

  constructor(code: ExtractFailureCode) {
    super(code)
    this.code = code
  }
}

/**
 * The return type `never` lets it stand to the right of `??`, so the value on the left counts as
 * present afterwards.
 */
function fail(code: ExtractFailureCode): never {
  throw new ExtractFailure(code)
}

/** Makes one AAC-LC track in a plain MP4 out of a file's audio. The file is streamed, never read whole. */
export async function extractAudioForImport(file: File, options: ExtractOptions): Promise<ExtractOutcome> {
  try {
    const { content, ...details } = await withSource(file, (source) => extract(source, options))
    // `convert` stops at 0.99, so 1 is reported only once the result has been checked.
    options.onProgress(1)
    // Only the last extension is replaced: "talk.final.mp3" becomes "talk.final.m4a". A name like
    // ".mp3" has nothing left and becomes "audio.m4a".
    const name = `${file.name.replace(/\.[^.]*$/, '') || 'audio'}.m4a`
    return { ok: true, file: new File([content], name, { type: 'audio/mp4' }), ...details }
  } catch (error) {
    // A full disk is told by the error's name, which is the one the output target throws when a
    // write makes no headway.
    if (error instanceof ExtractFailure) return { ok: false, code: error.code }
    return {
      ok: false,
      code: error instanceof Error && error.name === 'QuotaExceededError' ? 'storage-unavailable' : 'extract-failed',
    }
  }
}

async function withSource<Result>(file: Blob, read: (source: Source) => Promise<Result>): Promise<Result> {
  const input = new Input({ source: new BlobSource(file), formats: ALL_FORMATS })
  try {
    const track = (await input.getPrimaryAudioTrack()) ?? fail('no-audio-track')
    const facts = {
      codec: await track.getCodec(),
      aacLc: (await track.getCodecParameterString()) === AAC_LC,
      regularMp4: (await input.getFormat()) === MP4 && (await isRegularMp4(byteSourceOf(file))),
      trackCount: (await input.getTracks()).length,
      numberOfChannels: await track.getNumberOfChannels(),
      sampleRate: await track.getSampleRate(),
    }
    // The `await` is needed: without it `finally` would dispose the input while `read` is still
    // using it.
    return await read({ file, input, track, facts })
  } finally {
    input.dispose()
  }
}

async function extract(
  source: Source,
  options: ExtractOptions,
): Promise<Omit<ExtractedAudio, 'file'> & { content: Blob }> {
  const decision = decideAudioPreparation(source.facts)
  if (decision.mode === 'unsupported') fail(decision.code)
  const details = { mode: decision.mode, sourceCodec: source.facts.codec ?? 'unknown' }
  // The source file is handed on as it is, so no target is opened and there is nothing to clean
  // up.
  if (decision.mode === 'passthrough') {
    return { ...details, content: source.file, durationSeconds: (await source.track.getDurationFromMetadata()) ?? 0 }
  }

  // Planning comes before the target, so that a codec or encoder that is missing leaves no file in
  // the store.
  const plan = decision.mode === 'copy' ? await planCopy(source) : await planTranscode(source, decision.encoding)
  // This stands outside the `try` because a target that failed to open cannot be disposed of.
  const target = await options.makeTarget().catch(() => fail('storage-unavailable'))
  try {
    await convert(source, plan, target, options.onProgress)
    const edit = await plan.readEdit()
    const content = await target.take(edit)
    // Whatever goes wrong while the result is read, even a missing track, is a failure of the
    // extraction and not of the user's file.
    const made = await withSource(content, async ({ facts }) => facts).catch(() => fail('extract-failed'))
    const isAsAsked = made.numberOfChannels === source.facts.numberOfChannels && made.sampleRate === plan.sampleRate
    if (!isAsAsked || decideAudioPreparation(made).mode !== 'passthrough') fail('extract-failed')
    return { ...details, content, durationSeconds: edit.durationSeconds }
  } catch (error) {
    // Reached after `take` too, when the check rejects the content, so a rejected file is deleted
    // as well.
    await target.dispose()
    throw error
  }
}

async function planCopy({ track, facts }: Source): Promise<Plan> {
  const start = await track.getFirstTimestamp()
  return {
    audio: {},
    // The packets before 0 prime the decoder, so they are kept and skipped by the edit.
    trim: start < 0 ? { start } : undefined,
    sampleRate: facts.sampleRate,
    // With a start of -0.05 s and a computed duration of 10 s, the edit skips 0.05 s and plays 10
    // s. With a start of 0.2 s nothing is skipped and 9.8 s are played.
    readEdit: async () => ({
      skipSeconds: Math.max(0, -start),
      durationSeconds: (await track.computeDuration()) - Math.max(0, start),
    }),
  }
}

async function planTranscode(source: Source, encoding: AacEncoding): Promise<Plan> {
  if (!(await source.track.canDecode())) fail('undecodable-codec')
  const encoderDelay = (await prepareAacEncoder(encoding)) ?? fail('encoder-unavailable')
  const mp3 = source.facts.codec === 'mp3' ? await readGaplessInterval(source) : null
  // The reader may know the MP3's delay too. It then puts those samples before 0, where the conversion drops them.
  const droppedSeconds = Math.max(0, -(await source.track.getFirstTimestamp()))
  const { sampleRate, numberOfChannels } = encoding
  // Grows while the conversion runs. 96,000 frames at 48,000 Hz give 2 s; a reading before the end
  // would cut the audio short.
  let frameCount = 0
  return {
    audio: {
      codec: 'aac',
      sampleRate,
      numberOfChannels,
      quality: qualityOf(encoding),
      forceTranscode: true,
      // Only counts; the sample goes on unchanged.
      process(sample) {
        frameCount += sample.numberOfFrames
        return sample
      },
    },
    sampleRate,
    // With an encoder delay of 0.04 s, an MP3 start of 0.025 s and 0.01 s already dropped, 0.055 s
    // are skipped. If the reader dropped all 0.025 s, only the encoder's 0.04 s remain. Without an
    // MP3 interval the counted frames give the duration.
    readEdit: async () => ({
      skipSeconds: encoderDelay + Math.max(0, (mp3?.start ?? 0) - droppedSeconds),
      durationSeconds: mp3 ? mp3.end - mp3.start : frameCount / sampleRate,
    }),
  }
}

/**
 * Decodes one sample merely to learn its frame count, which the MP3 parser needs. The sample is
 * closed even if parsing fails, as decoded audio is not freed in time otherwise.
 */
async function readGaplessInterval({ file, track }: Source): Promise<Mp3Presentation | null> {
  const first =
    (await new AudioSampleSink(track).getSample(await track.getFirstTimestamp())) ?? fail('undecodable-codec')
  return readMp3Presentation(byteSourceOf(file), first.numberOfFrames).finally(() => first.close())
}

async function convert(
  { input, track }: Source,
  { audio, trim }: Plan,
  { output }: ImportOutputTarget,
  onProgress: (fraction: number) => void,
) {
  const conversion = await Conversion.init({
    input,
    output,
    trim,
    video: { discard: true },
    // Other audio tracks are discarded, so the output holds this one alone.
    audio: ({ id }) => (id === track.id ? audio : { discard: true }),
    tags: {},
    showWarnings: false,
  })
  if (!conversion.isValid) {
    // Tracks dropped on purpose are passed over, to find the reason that made the conversion
    // impossible. A reason without an entry in `DISCARD_CODES` gives "extract-failed".
    const discarded = conversion.discardedTracks.find(({ reason }) => reason !== 'discarded_by_user')
    fail(DISCARD_CODES[discarded?.reason ?? ''] ?? 'extract-failed')
  }
  let lastPercent = 0
  conversion.onProgress = (progress) => {
    // Whole percents limit the messages: 0.456 is reported as 0.45, and 0.459 right after it is
    // not reported.
    const percent = Math.min(99, Math.floor(progress * 100))
    if (percent > lastPercent) onProgress(percent / 100)
    lastPercent = percent
  }
  await conversion.execute()
}

function byteSourceOf(file: Blob): ByteSource {
  return {
    size: file.size,
    // `slice` stops at the end of the file, so a read that reaches past it returns fewer bytes
    // than asked.
    read: async (offset, length) => new Uint8Array(await file.slice(offset, offset + length).arrayBuffer()),
  }
}

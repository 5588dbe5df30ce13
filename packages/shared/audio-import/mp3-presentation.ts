/*
 * Finds the real sound in decoded MP3 audio from the counts that an encoder leaves in the first
 * frame. It skips the ID3 tags, reads the frame header to learn where the encoder's tag lies, and
 * then combines the tag's delay and padding with the decoder's own delay. Whatever step meets data
 * it does not accept returns null, and the result is then null too.
 */
import { viewOf } from '../recording-domain/storage/bytes'
import { type ByteSource, readAscii } from './byte-source'

/** In seconds of the decoded stream. */
export interface Mp3Presentation {
  readonly start: number
  readonly end: number
}

/**
 * In samples, like the tag's delay and padding.
 */
const DECODER_DELAY = 529
const SAMPLE_RATES = [44_100, 48_000, 32_000]
/** By the header's version bits: MPEG-2.5, reserved, MPEG-2, MPEG-1. */
const RATE_DIVISORS = [4, undefined, 2, 1]
const INFO_FLAG = { frames: 1, bytes: 2, contents: 4, quality: 8 }

/**
 * Reads an MP3's gapless header: where the sound begins and ends between the encoder's padding. A first decoded
 * sample that is short shows that the decoder has removed its own delay already.
 */
export async function readMp3Presentation(
  source: ByteSource,
  firstFrameCount?: number,
): Promise<Mp3Presentation | null> {
  const audioStart = await skipId3Tags(source)
  if (audioStart === null) return null
  const bytes = await source.read(audioStart, 4096)
  const frame = readFrameHeader(bytes)
  const tag = frame && readEncoderTag(bytes, frame.infoOffset, source.size - audioStart)
  if (frame === null || tag === null) return null

  const { sampleRate, samplesPerFrame } = frame
  // A first frame of 1152 samples out of 1152 leaves 529, and one of 623 leaves 0. Without a count
  // the frame is taken as whole. Anything in between is an unknown decoder.
  const decoderDelay = DECODER_DELAY - (samplesPerFrame - (firstFrameCount ?? samplesPerFrame))
  if (decoderDelay !== 0 && decoderDelay !== DECODER_DELAY) return null
  const start = tag.delay + decoderDelay
  const end = tag.frameCount * samplesPerFrame - tag.padding + decoderDelay
  return end > start ? { start: start / sampleRate, end: end / sampleRate } : null
}

async function skipId3Tags(source: ByteSource): Promise<number | null> {
  let offset = 0
  // Several tags may follow one another.
  while (source.size - offset >= 10) {
    const header = await source.read(offset, 10)
    if (readAscii(header, 0, 3) !== 'ID3') break
    const sizeBytes = header.subarray(6, 10)
    // Each size byte carries seven bits, so a set high bit means a damaged tag.
    if (sizeBytes.some((byte) => byte >= 128)) return null
    const hasFooter = ((header[5] ?? 0) & 0x10) !== 0
    // The stored size leaves out the header and the footer, ten bytes each. Size bytes 0, 0, 2, 1
    // give 2 × 128 + 1 = 257.
    offset += 10 + sizeBytes.reduce((size, byte) => size * 128 + byte, 0) + (hasFooter ? 10 : 0)
  }
  return offset
}

function readFrameHeader(bytes: Uint8Array) {
  const [sync, format = 0, rate = 0, mode = 0] = bytes
  // The mask checks the rest of the sync bits and that the layer is III; the version bits are read
  // below.
  if (bytes.length < 192 || sync !== 0xff || (format & 0xe6) !== 0xe2) return null
  const divisor = RATE_DIVISORS[(format >> 3) & 3]
  const baseRate = SAMPLE_RATES[(rate >> 2) & 3]
  if (divisor === undefined || baseRate === undefined) return null
  const isMpeg1 = divisor === 1
  const [monoSideInfo, stereoSideInfo] = isMpeg1 ? [17, 32] : [9, 17]
  // Mode 3 is mono, which has less side information. MPEG-1 stereo gives 4 + 32 = 36.
  const infoOffset = 4 + (mode >> 6 === 3 ? monoSideInfo : stereoSideInfo)
  return { sampleRate: baseRate / divisor, samplesPerFrame: isMpeg1 ? 1152 : 576, infoOffset }
}

function readEncoderTag(bytes: Uint8Array, infoOffset: number, audioBytes: number) {
  if (!['Xing', 'Info'].includes(readAscii(bytes, infoOffset))) return null
  const view = viewOf(bytes)
  const flags = view.getUint32(infoOffset + 4)
  if (!(flags & INFO_FLAG.frames) || flags > 15) return null
  const declaredBytes = flags & INFO_FLAG.bytes ? view.getUint32(infoOffset + 12) : audioBytes
  // A file cut or joined after encoding no longer fits its frame count. For 160,000 declared
  // bytes, a difference of up to 10,000 is accepted.
  if (Math.abs(declaredBytes - audioBytes) > Math.max(128, declaredBytes / 16)) return null

  const lengthOf = (flag: number, length: number) => (flags & flag ? length : 0)
  // Optional fields that are absent take no space, so the tag moves forward.
  const tag =
    infoOffset + 12 + lengthOf(INFO_FLAG.bytes, 4) + lengthOf(INFO_FLAG.contents, 100) + lengthOf(INFO_FLAG.quality, 4)
  if (bytes.length - tag < 24 || !['LAME', 'Lavc', 'Lavf'].includes(readAscii(bytes, tag))) return null
  // The lower 24 bits hold both numbers: 0x2403e8 is a delay of 576 and a padding of 1000.
  const gaps = view.getUint32(tag + 20)
  return { frameCount: view.getUint32(infoOffset + 8), delay: (gaps >> 12) & 0xfff, padding: gaps & 0xfff }
}

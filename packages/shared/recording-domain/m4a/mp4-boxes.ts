// The boxes of an MP4 file with one AAC track (ISO/IEC 14496-12 and -14). All integers are big-endian.

const MAX_UINT32 = 0xffff_ffff
const TRACK_ID = 1
const FIXED_ONE = 0x1_0000
const UNDETERMINED_LANGUAGE = 0x55c4

const SAMPLES_PER_CHUNK = 64

export interface AacTrack {
  readonly sampleRate: number
  readonly channels: number
  readonly audioSpecificConfig: Uint8Array
  readonly bitrate: number
  readonly frameSamples: number
  /** Decoded samples at the start that are not presented. */
  readonly primingSamples: number
  /** Samples that are presented after the priming. */
  readonly exactDurationSamples: number
}

export function concatBytes(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0))
  let offset = 0
  for (const part of parts) {
    bytes.set(part, offset)
    offset += part.length
  }
  return bytes
}

function uint32List(values: readonly number[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(values.length * 4))
  for (const [index, value] of values.entries()) view.setUint32(index * 4, value)
  return new Uint8Array(view.buffer)
}

const halvesOf = (value: number) => [Math.floor(value / 2 ** 32), value % 2 ** 32]
const uint8 = (...values: number[]) => Uint8Array.from(values)
const uint16 = (...values: number[]) => Uint8Array.from(values.flatMap((value) => [value >> 8, value]))
const uint32 = (...values: number[]) => uint32List(values)
const zeros = (length: number) => new Uint8Array(length)
const ascii = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0))

const IDENTITY_MATRIX = uint32(FIXED_ONE, 0, 0, 0, FIXED_ONE, 0, 0, 0, 0x4000_0000)

export function boxHeader(type: string, payloadBytes: number): Uint8Array {
  return concatBytes([uint32(8 + payloadBytes), ascii(type)])
}

function box(type: string, ...parts: Uint8Array[]): Uint8Array {
  const payload = concatBytes(parts)
  return concatBytes([boxHeader(type, payload.length), payload])
}

function fullBox(type: string, { version = 0, flags = 0 }, ...parts: Uint8Array[]): Uint8Array {
  return box(type, uint32(version * 2 ** 24 + flags), ...parts)
}

/** Times take 32 bits in version 0 of a box and 64 bits in version 1. */
function timeFormatFor(longest: number) {
  const version = longest > MAX_UINT32 ? 1 : 0
  return { version, times: (...values: number[]) => uint32List(version === 1 ? values.flatMap(halvesOf) : values) }
}

function table(type: string, entries: readonly number[][]): Uint8Array {
  return fullBox(type, {}, uint32(entries.length), uint32List(entries.flat()))
}

function descriptor(tag: number, ...parts: Uint8Array[]): Uint8Array {
  const body = concatBytes(parts)
  const length = body.length < 0x80 ? uint8(body.length) : uint8(0x80 | (body.length >> 7), body.length & 0x7f)
  return concatBytes([uint8(tag), length, body])
}

export const FILE_TYPE_BOX = box('ftyp', ascii('M4A '), uint32(0), ascii('M4A isomiso2mp42'))

export function movieHeader(timescale: number, duration: number): Uint8Array {
  const { version, times } = timeFormatFor(duration)
  const playback = [uint32(FIXED_ONE), uint16(0x100), zeros(10), IDENTITY_MATRIX, zeros(24), uint32(TRACK_ID + 1)]
  return fullBox('mvhd', { version }, times(0, 0), uint32(timescale), times(duration), ...playback)
}

function trackHeader(duration: number): Uint8Array {
  const { version, times } = timeFormatFor(duration)
  const layout = [zeros(8), uint16(0, 1, 0x100, 0), IDENTITY_MATRIX, zeros(8)]
  // The flags say: enabled, and part of the presentation.
  return fullBox('tkhd', { version, flags: 3 }, times(0, 0), uint32(TRACK_ID, 0), times(duration), ...layout)
}

function editList({ exactDurationSamples, primingSamples }: AacTrack): Uint8Array {
  const { version, times } = timeFormatFor(exactDurationSamples)
  const edit = [times(exactDurationSamples, primingSamples), uint32(FIXED_ONE)]
  return box('edts', fullBox('elst', { version }, uint32(1), ...edit))
}

function mediaHeader(timescale: number, duration: number): Uint8Array {
  const { version, times } = timeFormatFor(duration)
  const language = uint16(UNDETERMINED_LANGUAGE, 0)
  return fullBox('mdhd', { version }, times(0, 0), uint32(timescale), times(duration), language)
}

function sampleDescription({ channels, sampleRate, bitrate, audioSpecificConfig }: AacTrack): Uint8Array {
  // 0x40 is MPEG-4 audio, 0x15 an audio stream.
  const stream = [uint8(0x40, 0x15), zeros(3), uint32(bitrate, bitrate)]
  const decoderConfig = descriptor(4, ...stream, descriptor(5, audioSpecificConfig))
  const esds = fullBox('esds', {}, descriptor(3, uint16(TRACK_ID), uint8(0), decoderConfig, descriptor(6, uint8(2))))
  const entry = box('mp4a', zeros(6), uint16(1), zeros(8), uint16(channels, 16), zeros(4), uint16(sampleRate, 0), esds)
  return fullBox('stsd', {}, uint32(1), entry)
}

function timeToSample(count: number, duration: number, lastDuration: number): Uint8Array {
  if (count === 0) return table('stts', [])
  if (count === 1 || lastDuration === duration) return table('stts', [[count, lastDuration]])
  return table('stts', [
    [count - 1, duration],
    [1, lastDuration],
  ])
}

function sampleToChunk(count: number): Uint8Array {
  const fullChunks = Math.floor(count / SAMPLES_PER_CHUNK)
  const rest = count % SAMPLES_PER_CHUNK
  const full = fullChunks > 0 ? [[1, SAMPLES_PER_CHUNK, 1]] : []
  return table('stsc', rest > 0 ? [...full, [fullChunks + 1, rest, 1]] : full)
}

function chunkOffsets(sizes: readonly number[], dataOffset: number): Uint8Array {
  const offsets: number[][] = []
  let offset = dataOffset
  for (const [index, size] of sizes.entries()) {
    if (index % SAMPLES_PER_CHUNK === 0) offsets.push([offset])
    offset += size
  }
  // The longest recording makes a file of some 200 MB.
  if (offset > MAX_UINT32) throw new RangeError('The audio does not fit 32-bit offsets')
  return table('stco', offsets)
}

/** Tells players that every frame needs the one before it decoded first. */
function rollGroup(count: number): Uint8Array[] {
  return [
    fullBox('sgpd', { version: 1 }, ascii('roll'), uint32(2, 1), uint16(-1)),
    fullBox('sbgp', {}, ascii('roll'), uint32(1, count, 1)),
  ]
}

/** The `moov` box for frames of these sizes, which follow each other from `dataOffset` on. */
export function movieBox(track: AacTrack, sizes: readonly number[], dataOffset: number): Uint8Array {
  const { sampleRate, frameSamples, primingSamples, exactDurationSamples } = track
  const mediaDuration = primingSamples + exactDurationSamples
  const sampleTable = box(
    'stbl',
    sampleDescription(track),
    timeToSample(sizes.length, frameSamples, mediaDuration - (sizes.length - 1) * frameSamples),
    sampleToChunk(sizes.length),
    fullBox('stsz', {}, uint32(0, sizes.length), uint32List(sizes)),
    chunkOffsets(sizes, dataOffset),
    ...rollGroup(sizes.length),
  )
  // The flag says that the data is in this file.
  const dataLocation = box('dinf', fullBox('dref', {}, uint32(1), fullBox('url ', { flags: 1 })))
  const media = box(
    'mdia',
    mediaHeader(sampleRate, mediaDuration),
    fullBox('hdlr', {}, zeros(4), ascii('soun'), zeros(12), ascii('Sound\0')),
    box('minf', fullBox('smhd', {}, zeros(4)), dataLocation, sampleTable),
  )
  const trak = box('trak', trackHeader(exactDurationSamples), editList(track), media)
  return box('moov', movieHeader(sampleRate, exactDurationSamples), trak)
}

export const M4A_HEAD_BYTES = FILE_TYPE_BOX.length + 36

/** The length in seconds that the first `M4A_HEAD_BYTES` of one of our files state; null for any other file. */
export function readM4aDuration(head: Uint8Array): number | null {
  if (head.length < M4A_HEAD_BYTES) return null
  const movie = head.subarray(FILE_TYPE_BOX.length)
  const typeAt = (offset: number) => String.fromCharCode(...movie.subarray(offset, offset + 4))
  if (typeAt(4) !== 'moov' || typeAt(12) !== 'mvhd' || movie[16] !== 0) return null
  const view = new DataView(movie.buffer, movie.byteOffset)
  return view.getUint32(32) / view.getUint32(28)
}

/*
 * Rebuilds a `moov` box around a new edit list and matching durations. The children are found by
 * walking the box lengths, the seconds are converted to the timescales found there, and the boxes
 * are then put together from the inside out. Children are views into the input until `buildBox`
 * copies them, and the input itself is not changed.
 */
import { viewOf, writeAscii } from '../recording-domain/storage/bytes'
import { readAscii } from './byte-source'

export interface AudioEdit {
  /** Where the presentation starts inside the media. */
  readonly skipSeconds: number
  readonly durationSeconds: number
}

const typeOf = (box: Uint8Array) => readAscii(box, 4)

/** Returns the `moov` box of a single track with one edit, so that priming and padding are not heard. */
export function rewriteMoovEditList(
  moov: Uint8Array,
  { skipSeconds, durationSeconds }: AudioEdit,
): Uint8Array<ArrayBuffer> {
  if (moov.length < 8 || typeOf(moov) !== 'moov' || viewOf(moov).getUint32(0) !== moov.length) throw invalidMetadata()
  const trak = onlyChild(moov, 'trak')
  // The edit's length counts in the movie's timescale but its start in the media's. With 1000 and
  // 48,000, a length of 7200 s is 7,200,000 and a skip of 0.05 s is 2400.
  const duration = Math.round(durationSeconds * timescaleOf(onlyChild(moov, 'mvhd')))
  const mediaTime = Math.round(skipSeconds * timescaleOf(onlyChild(onlyChild(trak, 'mdia'), 'mdhd')))
  if (!Number.isSafeInteger(duration) || duration <= 0 || !Number.isSafeInteger(mediaTime) || mediaTime < 0) {
    throw invalidDuration()
  }
  // An old edit list is dropped first, or the track would end up with two.
  const trackChildren = childrenOf(trak)
    .filter((box) => typeOf(box) !== 'edts')
    .map((box) => (typeOf(box) === 'tkhd' ? withDuration(box, duration) : box))
  const track = buildBox('trak', [...trackChildren, buildBox('edts', [buildEditList(duration, mediaTime)])])
  const rewrite = (box: Uint8Array) =>
    typeOf(box) === 'mvhd' ? withDuration(box, duration) : typeOf(box) === 'trak' ? track : box
  return buildBox('moov', childrenOf(moov).map(rewrite))
}

function childrenOf(parent: Uint8Array): Uint8Array[] {
  const children: Uint8Array[] = []
  for (let offset = 8; offset < parent.length; ) {
    // Fewer than eight bytes left over count as size 0 and are refused. The minimum of 8 also
    // keeps the loop moving forward.
    const size = parent.length - offset < 8 ? 0 : viewOf(parent).getUint32(offset)
    if (size < 8 || offset + size > parent.length) throw invalidMetadata()
    children.push(parent.subarray(offset, offset + size))
    offset += size
  }
  return children
}

function onlyChild(parent: Uint8Array, type: string): Uint8Array {
  // Taking two matches is enough to tell a missing box and a duplicate from a single one.
  const [first, second] = childrenOf(parent).filter((box) => typeOf(box) === type)
  if (first === undefined || second !== undefined) throw invalidMetadata()
  return first
}

function timescaleOf(header: Uint8Array): number {
  // Byte 8 is the version. Version 1 stores two times in 64 bits instead of 32, which moves the
  // timescale from 20 to 28.
  return viewOf(header).getUint32(header[8] === 1 ? 28 : 20)
}

function withDuration(header: Uint8Array, duration: number): Uint8Array {
  const copy = Uint8Array.from(header)
  // A `tkhd` has a track ID and a reserved field where the others have the timescale, so its
  // duration lies four bytes further on.
  const shift = typeOf(header) === 'tkhd' ? 4 : 0
  // Version 0 has only 32 bits for the duration; a larger one throws instead of being cut off.
  if (header[8] === 1) viewOf(copy).setBigUint64(32 + shift, BigInt(duration))
  else if (header[8] === 0 && duration <= 0xffff_ffff) viewOf(copy).setUint32(24 + shift, duration)
  else throw invalidDuration()
  return copy
}

/** Version 1, with one entry at the rate 1. */
function buildEditList(duration: number, mediaTime: number): Uint8Array {
  const content = new Uint8Array(28)
  const view = viewOf(content)
  view.setUint8(0, 1)
  view.setUint32(4, 1)
  view.setBigUint64(8, BigInt(duration))
  view.setBigInt64(16, BigInt(mediaTime))
  view.setInt16(24, 1)
  return buildBox('elst', [content])
}

function buildBox(type: string, parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  // The sum starts at 8 for the length and the type.
  const box = new Uint8Array(parts.reduce((size, part) => size + part.length, 8))
  viewOf(box).setUint32(0, box.length)
  writeAscii(box, 4, type)
  let offset = 8
  for (const part of parts) {
    box.set(part, offset)
    offset += part.length
  }
  return box
}

const invalidMetadata = () => new Error('invalid-audio-metadata')
const invalidDuration = () => new Error('invalid-audio-duration')

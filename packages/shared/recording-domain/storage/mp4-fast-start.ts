import { viewOf } from './bytes'

const STREAM_COPY_CHUNK_BYTES = 4 * 1024 * 1024
const UINT32_MAX = 0xffffffff
const UINT64_MAX = 0xffffffffffffffffn
const MAX_BOX_HEADER_BYTES = 16
/** The path from the movie box down to the chunk offset tables. */
const CONTAINER_TYPES = ['moov', 'trak', 'mdia', 'minf', 'stbl']

export interface Mp4Source {
  readonly size: number
  /** Returns exactly the bytes of the half-open range. */
  readRange(start: number, end: number): Promise<Uint8Array>
}

export interface Mp4Target {
  /** Appends the chunk. */
  write(chunk: Uint8Array): Promise<void>
}

interface Mp4BoxHeader {
  readonly type: string
  /** Including the header. */
  readonly size: number
  readonly headerSize: 8 | 16
  readonly extendsToEof: boolean
}

interface TopLevelMp4Box extends Mp4BoxHeader {
  readonly offset: number
}

export function parseBoxHeader(
  bytes: Uint8Array,
  offset: number,
  containerEnd: number,
  availableBytes = containerEnd - offset,
): Mp4BoxHeader | null {
  if (offset + 8 > bytes.length) return null
  const view = viewOf(bytes)
  const shortSize = view.getUint32(offset)
  const headerSize = shortSize === 1 ? 16 : 8
  if (offset + headerSize > bytes.length) return null
  const extendsToEof = shortSize === 0
  const size = shortSize === 1 ? Number(view.getBigUint64(offset + 8)) : shortSize || availableBytes
  if (!Number.isSafeInteger(size) || size < headerSize || size > availableBytes) return null
  return { type: String.fromCharCode(...bytes.subarray(offset + 4, offset + 8)), size, headerSize, extendsToEof }
}

/** Returns null if the file is not a clean sequence of boxes. */
export async function inspectTopLevelMp4Boxes(source: Mp4Source): Promise<TopLevelMp4Box[] | null> {
  const boxes: TopLevelMp4Box[] = []
  for (let offset = 0; offset < source.size; ) {
    const bytes = await source.readRange(offset, Math.min(offset + MAX_BOX_HEADER_BYTES, source.size))
    const header = parseBoxHeader(bytes, 0, bytes.length, source.size - offset)
    if (header === null) return null
    boxes.push({ ...header, offset })
    offset += header.size
  }
  return boxes
}

/** A table starts with four bytes of version and flags and a 32-bit entry count. */
function everyEntry(view: DataView, start: number, end: number, entryBytes: number, patch: (at: number) => boolean) {
  if (start + 8 > end) return false
  const entriesEnd = start + 8 + view.getUint32(start + 4) * entryBytes
  if (entriesEnd > end) return false
  for (let at = start + 8; at < entriesEnd; at += entryBytes) if (!patch(at)) return false
  return true
}

export function patchStcoEntries(view: DataView, payloadStart: number, boxEnd: number, delta: number): boolean {
  return everyEntry(view, payloadStart, boxEnd, 4, (at) => {
    const moved = view.getUint32(at) + delta
    view.setUint32(at, moved)
    return moved <= UINT32_MAX
  })
}

export function patchCo64Entries(view: DataView, payloadStart: number, boxEnd: number, delta: number): boolean {
  return everyEntry(view, payloadStart, boxEnd, 8, (at) => {
    const moved = view.getBigUint64(at) + BigInt(delta)
    view.setBigUint64(at, moved)
    return moved <= UINT64_MAX
  })
}

/** Returns a copy with every chunk offset raised, or null if the box is malformed, has no table, or overflows. */
export function patchMoovChunkOffsets(moov: Uint8Array, delta: number): Uint8Array | null {
  const root = parseBoxHeader(moov, 0, moov.length)
  if (!Number.isSafeInteger(delta) || delta <= 0 || root?.type !== 'moov' || root.size !== moov.length) return null
  const patched = new Uint8Array(moov)
  const view = viewOf(patched)
  const containers = [{ start: Number(root.headerSize), end: root.size }]
  let hasTable = false
  for (const container of containers) {
    for (let offset = container.start; offset < container.end; ) {
      const box = parseBoxHeader(patched, offset, container.end)
      if (box === null) return null
      const start = offset + box.headerSize
      offset += box.size
      if (CONTAINER_TYPES.includes(box.type)) containers.push({ start, end: offset })
      if (box.type !== 'stco' && box.type !== 'co64') continue
      const patchEntries = box.type === 'stco' ? patchStcoEntries : patchCo64Entries
      if (!patchEntries(view, start, offset, delta)) return null
      hasTable = true
    }
  }
  return hasTable ? patched : null
}

/**
 * Writes the file with its index (`moov`) before its media data, so that it can play while it downloads. Returns
 * false, having written nothing, if that is not needed or not possible.
 */
export async function relocateMoovToFront(source: Mp4Source, target: Mp4Target): Promise<boolean> {
  const boxes = (await inspectTopLevelMp4Boxes(source)) ?? []
  const [ftyp, mdat, moov] = ['ftyp', 'mdat', 'moov'].map((type) => boxes.find((box) => box.type === type))
  if (!mdat || !moov || moov.offset < mdat.offset) return false
  // Moved to the front, a box that extends to the end of the file would swallow the media data.
  if (moov.extendsToEof) return false
  const moovEnd = moov.offset + moov.size
  const patched = patchMoovChunkOffsets(await source.readRange(moov.offset, moovEnd), moov.size)
  if (patched === null) return false

  async function copy(start: number, end: number): Promise<void> {
    for (let offset = start; offset < end; offset += STREAM_COPY_CHUNK_BYTES) {
      await target.write(await source.readRange(offset, Math.min(offset + STREAM_COPY_CHUNK_BYTES, end)))
    }
  }
  const insertAt = ftyp && ftyp.offset < mdat.offset ? ftyp.offset + ftyp.size : 0
  await copy(0, insertAt)
  await target.write(patched)
  await copy(insertAt, moov.offset)
  await copy(moovEnd, source.size)
  return true
}

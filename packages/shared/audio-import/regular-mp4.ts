import { viewOf } from '../recording-domain/storage/bytes'
import { type ByteSource, readAscii } from './byte-source'

interface Box {
  readonly type: string
  /** The first four bytes of the content, where all of them could be read. */
  readonly brand: string | null
  readonly contentStart: number
  readonly end: number
}

/** True for an unfragmented MP4 with a file type, a movie and media data. Reads only box headers. */
export async function isRegularMp4(source: ByteSource, { allowQuickTime = false } = {}): Promise<boolean> {
  const boxes = await readBoxes(source, 0, source.size)
  if (boxes === null) return false
  const movies = boxes.filter(({ type }) => type === 'moov')
  for (const { contentStart, end } of movies) if ((await readBoxes(source, contentStart, end)) === null) return false
  const fileType = boxes.findLast(({ type, brand }) => type === 'ftyp' && brand !== null)
  const hasFileType = fileType !== undefined && (allowQuickTime || fileType.brand !== 'qt  ')
  return hasFileType && movies.length > 0 && boxes.some(({ type }) => type === 'mdat')
}

/** Null for a range that is malformed or belongs to a fragmented file. */
async function readBoxes(source: ByteSource, start: number, end: number): Promise<Box[] | null> {
  const boxes: Box[] = []
  for (let offset = start; offset < end; ) {
    const header = await source.read(offset, 16)
    if (header.length < 8) return null
    const shortLength = viewOf(header).getUint32(0)
    const headerLength = shortLength === 1 ? 16 : 8
    if (header.length < headerLength) return null
    const length = shortLength === 1 ? Number(viewOf(header).getBigUint64(8)) : shortLength || end - offset
    const type = readAscii(header, 4)
    if (length < headerLength || length > end - offset || type === 'moof' || type === 'mvex') return null
    boxes.push({
      type,
      brand: header.length < 16 ? null : readAscii(header, 8),
      contentStart: offset + headerLength,
      end: offset + length,
    })
    offset += length
  }
  return boxes
}

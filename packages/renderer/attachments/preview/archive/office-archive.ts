import { strFromU8, type Unzipped, unzipSync } from 'fflate'

export interface XmlLimits {
  readonly bytes: number
  /** For XML that becomes a tree on the page's thread, where every element costs time. */
  readonly tags?: number
}

const XML_PART = /\.(?:xml|rels|vml)$/i
/** An encrypted Office file is inside the container of the old binary formats. */
const COMPOUND_FILE_MARK = [0xd0, 0xcf, 0x11, 0xe0]
const MAX_ENTRIES = 20_000
const MAX_UNPACKED_BYTES = 256 * 1024 * 1024
const PROLOG_BYTES = 4096
const STARTS_AS_MARKUP = /^(?:\xef\xbb\xbf)?\s*(?:<|$)/
const COMMENT_OR_INSTRUCTION = /<\?.*?\?>|<!--.*?-->/gs
const LESS_THAN = 0x3c

export function isCompoundFile(bytes: Uint8Array): boolean {
  return COMPOUND_FILE_MARK.every((byte, index) => bytes[index] === byte)
}

/** Unpacks an Office file, or throws for one that would explode. No entry grows beyond the size that it declares. */
export function unpackOfficeArchive(bytes: Uint8Array, limits: XmlLimits): Unzipped {
  if (isCompoundFile(bytes)) throw new Error('The archive is locked by a password')
  const total = { entries: 0, bytes: 0, xmlBytes: 0, tags: 0 }
  const entries = unzipSync(bytes, {
    filter({ name, size, originalSize }) {
      const length = Math.max(size, originalSize)
      total.entries += 1
      total.bytes += length
      if (XML_PART.test(name)) total.xmlBytes += length
      if (total.entries > MAX_ENTRIES || total.bytes > MAX_UNPACKED_BYTES || total.xmlBytes > limits.bytes) {
        throw new Error('The archive is too large')
      }
      return !name.endsWith('/')
    },
  })
  for (const [name, content] of Object.entries(entries)) {
    const prolog = strFromU8(content.subarray(0, PROLOG_BYTES), true)
    if (!XML_PART.test(name)) {
      // A relationship may point at any name, and XML under another name would pass by the limits.
      if (STARTS_AS_MARKUP.test(prolog)) delete entries[name]
      continue
    }
    if (content.length > 0 && !startsWithRootElement(prolog)) throw new Error('The archive declares a document type')
    if (limits.tags === undefined) continue
    for (const byte of content) if (byte === LESS_THAN) total.tags += 1
    if (total.tags > limits.tags) throw new Error('The archive is too large')
  }
  return entries
}

/** Office files have no document type. Where there is one, it is there to declare entities, maybe behind padding. */
function startsWithRootElement(prolog: string): boolean {
  const rest = prolog.replaceAll('\0', '').replace(COMMENT_OR_INSTRUCTION, '')
  return /^[^<]*<[^!?]/.test(rest) || (prolog.length < PROLOG_BYTES && !rest.includes('<!'))
}

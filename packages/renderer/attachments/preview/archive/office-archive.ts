import { strFromU8, type Unzipped, unzipSync } from 'fflate'

const MAX_ENTRIES = 20_000
const MAX_UNPACKED_BYTES = 256 * 1024 * 1024
const XML_PART = /\.(?:xml|rels|vml)$/i
/** Office files have no document type. Where there is one, it is there to declare entities. */
const DOCUMENT_TYPE = /<!DOCTYPE/
const PROLOG_BYTES = 4096

/** Unpacks an Office file, or throws for one that would explode. No entry grows beyond the size that it declares. */
export function unpackOfficeArchive(bytes: Uint8Array, maxXmlBytes: number): Unzipped {
  const total = { entries: 0, bytes: 0, xmlBytes: 0 }
  const entries = unzipSync(bytes, {
    filter({ name, size, originalSize }) {
      const length = Math.max(size, originalSize)
      total.entries += 1
      total.bytes += length
      if (XML_PART.test(name)) total.xmlBytes += length
      if (total.entries > MAX_ENTRIES || total.bytes > MAX_UNPACKED_BYTES || total.xmlBytes > maxXmlBytes) {
        throw new Error('The archive is too large')
      }
      return !name.endsWith('/')
    },
  })
  for (const [name, content] of Object.entries(entries)) {
    if (XML_PART.test(name) && DOCUMENT_TYPE.test(strFromU8(content.subarray(0, PROLOG_BYTES), true))) {
      throw new Error('The archive declares a document type')
    }
  }
  return entries
}

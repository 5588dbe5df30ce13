/*
 * Builds tiny MP4 files from number arrays, runs relocateMoovToFront on them in memory and
 * compares the written bytes. The helpers compute box sizes, so offsets in the cases can be worked
 * out by hand. One test covers moved indexes, the other the files that must be left alone.
 */
import { expect, test } from 'vitest'
import { encodeUtf8 } from './bytes'
import { relocateMoovToFront } from './mp4-fast-start'

const u32 = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff)
/**
 * The size field counts its own four bytes and the four of the type, hence the 8.
 */
const box = (type: string, ...payload: number[][]) => [
  ...u32(8 + payload.flat().length),
  ...encodeUtf8(type),
  ...payload.flat(),
]
const track = (table: number[]) => box('trak', box('mdia', box('minf', box('stbl', table))))
/**
 * Version and flags, an entry count of one, then the offset.
 */
const stco = (offset: number) => box('stco', u32(0), u32(1), u32(offset))
const co64 = (high: number, low: number) => box('co64', u32(0), u32(1), u32(high), u32(low))
const ftyp = box('ftyp', u32(1))
const mdat = box('mdat', [1, 2, 3])
/**
 * The 12 bytes of ftyp and the 8-byte header of mdat put the media data at 20.
 */
const moov = box('moov', track(stco(20)))

async function relocate(...boxes: number[][]): Promise<number[] | null> {
  const file = new Uint8Array(boxes.flat())
  const written: number[] = []
  const isRelocated = await relocateMoovToFront(
    { size: file.length, readRange: async (start, end) => file.subarray(start, end) },
    { write: async (chunk) => void written.push(...chunk) },
  )
  // The returned flag must agree with the writes, so a refusal after a partial write would fail
  // here.
  expect(isRelocated).toBe(written.length > 0)
  return isRelocated ? written : null
}

test('the index moves behind ftyp, and the offsets of every track grow by its size', async () => {
  const index = (short: number, high: number, low: number) => box('moov', track(stco(short)), track(co64(high, low)))
  // The size does not depend on the offsets, so zeros will do to measure it: 116 bytes.
  const size = index(0, 0, 0).length
  const free = box('free')
  // With 8 bytes of free in between, the media data starts at 28 and moves to 144. The 64-bit
  // offset carries into its high half: 0xffffffff plus 116 is 1 and 115.
  expect(await relocate(ftyp, free, mdat, index(28, 0, 0xffffffff), free)).toEqual(
    [ftyp, index(28 + size, 1, size - 1), free, mdat, free].flat(),
  )
  // Without ftyp in front the index goes to the very start.
  expect(await relocate(mdat, moov)).toEqual([box('moov', track(stco(20 + moov.length))), mdat].flat())
})

// In the overflow case only 15 is left below the 32-bit limit, less than the size of the index.
// The table inside udta is not found, because the search enters only the boxes on the path to
// stbl.
test.each([
  ['the index is in front already', [ftyp, moov, mdat]],
  ['the index has size 0', [ftyp, mdat, [...u32(0), ...moov.slice(4)]]],
  ['an offset would overflow', [ftyp, mdat, box('moov', track(stco(0xfffffff0)))]],
  ['there is no offset table', [ftyp, mdat, box('moov', box('udta', stco(20)))]],
  ['a table claims more entries than it has', [ftyp, mdat, box('moov', track(box('stco', u32(0), u32(2), u32(20))))]],
  ['the file is cut off', [ftyp, mdat, moov, [0, 0, 0]]],
])('nothing is written when %s', async (_, boxes) => {
  expect(await relocate(...boxes)).toBeNull()
})

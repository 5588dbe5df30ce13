import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { rename, rm, stat } from 'node:fs/promises'
import { promisify } from 'node:util'
import type { StoredFile } from './file-store'

const run = promisify(execFile)

export interface FoundFile {
  readonly file: StoredFile
  readonly location: string
}

/** The reader is told the format: left to guess, it would follow a playlist that is named like a picture. */
const READERS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpeg_pipe',
  'image/png': 'png_pipe',
  'image/webp': 'webp_pipe',
  'image/bmp': 'bmp_pipe',
}
/** Twice to four times what a list shows, for dense screens. */
const SHORT_SIDE_PX = 320
const SMALL_ENOUGH_BYTES = 100_000
const LIMITS = { pixels: 100_000_000, timeoutMs: 10_000 }

/** A list asks for many at once, and the machine is the user's own. */
const AT_ONCE = 2

let running = 0
const waiting: (() => void)[] = []

/** The latest come first: they are in view, while a fast scroll has left the earlier ones behind. */
async function inTurn<Value>(task: () => Promise<Value>): Promise<Value> {
  if (running === AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve))
  else running += 1
  try {
    return await task()
  } finally {
    const next = waiting.pop()
    if (next === undefined) running -= 1
    else next()
  }
}

export const smallCopyOf = (location: string) => `${location}.small`

/**
 * The copy of a picture for lists, which is made when it is first asked for. Anything else is returned as it is, and so
 * is a picture that nobody waits for any more.
 */
export async function findSmallCopy(found: FoundFile, isAwaited: () => boolean): Promise<FoundFile> {
  const { file, location } = found
  const reader = READERS[file.mimeType]
  if (reader === undefined || file.size <= SMALL_ENOUGH_BYTES) return found
  const copy = smallCopyOf(location)
  const mimeType = file.mimeType === 'image/jpeg' ? file.mimeType : 'image/png'
  try {
    const makeCopy = async () => {
      if (!isAwaited()) throw new Error('The picture is out of view')
      await shrink(location, reader, mimeType === 'image/jpeg' ? 'mjpeg' : 'png')
    }
    // Another request may have made it by the time that this one has its turn.
    const findOrMake = () => stat(copy).catch(() => makeCopy().then(() => stat(copy)))
    const { size } = await stat(copy).catch(() => inTurn(findOrMake))
    return { file: { ...file, mimeType, size }, location: copy }
  } catch {
    // A list shows the picture itself, as far as the page can draw it.
    return found
  }
}

async function shrink(location: string, reader: string, encoder: string): Promise<void> {
  const unfinished = `${location}.${randomUUID()}.part`
  const scale = `scale='if(gt(iw,ih),-2,${SHORT_SIDE_PX})':'if(gt(iw,ih),${SHORT_SIDE_PX},-2)'`
  const input = ['-max_pixels', String(LIMITS.pixels), '-threads', '1', '-f', reader, '-i', `file:${location}`]
  const output = [
    '-frames:v',
    '1',
    '-vf',
    scale,
    '-c:v',
    encoder,
    '-q:v',
    '4',
    '-f',
    'image2pipe',
    `file:${unfinished}`,
  ]
  try {
    await run('ffmpeg', ['-v', 'error', ...input, ...output], { timeout: LIMITS.timeoutMs })
    await rename(unfinished, smallCopyOf(location))
    // The picture may have been deleted meanwhile.
    await stat(location).catch(() => rm(smallCopyOf(location), { force: true }))
  } finally {
    await rm(unfinished, { force: true })
  }
}

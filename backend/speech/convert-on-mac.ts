import { execFile } from 'node:child_process'
import { createReadStream } from 'node:fs'
import { mkdtemp, open, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import { wavToPcm } from '#shared/audio/wav'

const run = promisify(execFile)

/** The converter leaves room before the samples, so that they begin at a page of the disk. */
const HEAD_BYTES = 64 * 1024

async function findSamples(wav: string): Promise<number> {
  const file = await open(wav)
  try {
    const head = new Uint8Array(HEAD_BYTES)
    const { bytesRead } = await file.read(head, 0, HEAD_BYTES, 0)
    return wavToPcm(head.subarray(0, bytesRead))?.byteOffset ?? bytesRead
  } finally {
    await file.close()
  }
}

/** Decodes a recording with the converter that every Mac has. It writes only to files, so the sound passes through one. */
export async function* convertOnMac(
  file: string,
  channels: 1 | 2,
  { afconvert = 'afconvert', signal }: { afconvert?: string; signal?: AbortSignal } = {},
): AsyncGenerator<Buffer> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-sound-'))
  const wav = path.join(folder, 'sound.wav')
  const form = ['-f', 'WAVE', '-d', 'LEI16@16000', '-c', String(channels), ...(channels === 1 ? ['--mix'] : [])]
  try {
    await run(afconvert, [...form, file, wav], { signal })
    yield* createReadStream(wav, { start: await findSamples(wav), signal })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

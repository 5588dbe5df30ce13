/*
 * Asks a native helper to write one picture into a fresh temporary folder and returns its bytes.
 * The helper gets the output path and labels as a line of JSON and answers with a kind; only
 * 'complete' leads on to reading the file. Errors on the way end in one catch, which tells a
 * cancellation from a failure by the signal, and the folder is removed last in every case.
 */
import { constants } from 'node:fs'
import { mkdtemp, open, rm } from 'node:fs/promises'
import path from 'node:path'
import { z } from 'zod'
import type { ImageCaptureResult, ImageImportRequest } from '#shared/ipc/image-import'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { runHelper } from '../run-helper'

const NATIVE_IMAGE_MAX_BYTES = 20 * 1024 * 1024
const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10]
const MAX_OUTPUT_CHARACTERS = 4096

const answerSchema = z.strictObject({ kind: z.enum(['complete', 'cancelled', 'unavailable', 'failed']) })

export interface CaptureOptions {
  readonly executable: string | null
  readonly tempFolder: string
  readonly labels: ImageImportRequest['labels']
  readonly signal: AbortSignal
}

/** Never rejects, and leaves no file behind. */
export async function captureImage(options: CaptureOptions): Promise<ImageCaptureResult> {
  let folder: string | undefined
  try {
    folder = await mkdtemp(path.join(options.tempFolder, 'tessaloom-camera-'))
    const output = path.join(folder, 'capture.png')
    const kind = await runImageImportHelper(output, options)
    if (kind !== 'complete') return { kind }
    const bytes = await readPng(output)
    // An abort during the read has to win over the image. The throw lands in the catch, which
    // turns it into 'cancelled'.
    options.signal.throwIfAborted()
    return { kind: 'image', bytes }
  } catch {
    return { kind: options.signal.aborted ? 'cancelled' : 'failed' }
  } finally {
    // The system clears its temporary folder in the end.
    if (folder !== undefined) await rm(folder, { recursive: true, force: true }).catch(() => {})
  }
}

async function runImageImportHelper(output: string, { executable, labels, signal }: CaptureOptions) {
  if (executable === null) return 'unavailable'
  const lines: string[] = []
  // Standard input stays open, so the newline is what marks the end of the request.
  const outcome = await runHelper(executable, `${JSON.stringify({ output, labels })}\n`, signal, {
    maxOutput: MAX_OUTPUT_CHARACTERS,
    keepStdinOpen: true,
    parseLine: (line) => void lines.push(line),
  })
  if (outcome.kind === 'spawn-failed') return 'unavailable'
  if (outcome.kind === 'cancelled') return 'cancelled'
  if (outcome.kind === 'killed' || outcome.code !== 0) return 'failed'
  // The output is put together again, so an answer may span lines or lack its last newline. An
  // answer that ends in a newline leaves an empty rest, which adds only whitespace.
  return parseJsonAs(answerSchema, [...lines, outcome.rest].join('\n'))?.kind ?? 'failed'
}

async function readPng(file: string): Promise<Uint8Array> {
  // O_NOFOLLOW makes the open fail on a symbolic link, and O_NONBLOCK keeps it from waiting on a
  // named pipe without a writer.
  const handle = await open(file, constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK)
  try {
    const stats = await handle.stat()
    if (!stats.isFile() || stats.size > NATIVE_IMAGE_MAX_BYTES) throw new Error('The capture is not a small file')
    const bytes = new Uint8Array(await handle.readFile())
    // A file shorter than the signature yields undefined at the missing indexes and is refused
    // here too.
    if (!PNG_SIGNATURE.every((byte, index) => bytes[index] === byte)) throw new Error('The capture is not a PNG')
    return bytes
  } finally {
    await handle.close()
  }
}

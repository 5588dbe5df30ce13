import { createHash, randomUUID } from 'node:crypto'
import { createWriteStream, mkdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import type { IncomingHttpHeaders } from 'node:http'
import path from 'node:path'
import { type Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import busboy from 'busboy'
import { HttpRefusal } from './refusals'

export interface ReceivedFile {
  /** A temporary file: move it to keep it. */
  readonly path: string
  readonly name: string
  readonly mimeType: string
  readonly size: number
  readonly sha256: string
}

export interface ReceivedForm {
  readonly fields: Record<string, string>
  readonly file: ReceivedFile | null
}

interface FormOptions {
  readonly headers: IncomingHttpHeaders
  readonly folder: string
  readonly maxFileBytes: number
  /** Fires when the client is gone. */
  readonly signal: AbortSignal
}

/** Fields are kept in memory. */
const FIELD_LIMITS = { fields: 20, fieldSize: 64 * 1024 }

/** The stream is left usable, so that a refusal can be answered while the client still sends. */
export function readText(body: Readable, maxBytes: number, signal?: AbortSignal): Promise<string> {
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = []
    let size = 0
    signal?.addEventListener('abort', () => reject(signal.reason))
    body.on('data', (chunk: Buffer) => {
      size += chunk.length
      if (size <= maxBytes) chunks.push(chunk)
      else reject(new HttpRefusal(413, `The body is larger than ${maxBytes} bytes`))
    })
    body.on('end', () => resolve(Buffer.concat(chunks).toString('utf8')))
  })
}

/** Reads a multipart form whose file goes straight to disk, whatever its size. Blank fields count as absent. */
export function readForm(
  body: Readable,
  { headers, folder, maxFileBytes, signal }: FormOptions,
): Promise<ReceivedForm> {
  return new Promise((resolve, reject) => {
    const parser = createParser(headers, maxFileBytes)
    const fields: Record<string, string> = {}
    const stopped = new AbortController()
    let saving: Promise<ReceivedFile> | null = null

    function refuse(reason: unknown): void {
      body.unpipe(parser)
      body.resume()
      stopped.abort()
      void Promise.allSettled([saving]).then(() => reject(reason))
    }
    signal.addEventListener('abort', () => refuse(signal.reason))

    parser.on('field', (name, value, { valueTruncated }) => {
      if (valueTruncated) refuse(new HttpRefusal(400, `${name}: too long`))
      else if (value.trim() !== '') fields[name] = value
    })
    parser.on('fieldsLimit', () => refuse(new HttpRefusal(400, 'Too many fields')))
    parser.on('file', (name, content, { filename, mimeType }) => {
      if (name !== 'file' || saving !== null) {
        content.resume()
        refuse(new HttpRefusal(400, `${name}: unexpected file`))
        return
      }
      content.on('limit', () => refuse(new HttpRefusal(413, `The file is larger than ${maxFileBytes} bytes`)))
      saving = saveContent(content, folder, stopped.signal).then((saved) => ({
        ...saved,
        name: filename ?? '',
        mimeType,
      }))
      saving.catch(refuse)
    })
    parser.on('error', (error: Error) => refuse(new HttpRefusal(400, error.message)))
    parser.on('close', () => {
      Promise.resolve(saving).then((file) => resolve({ fields, file }), reject)
    })
    body.pipe(parser)
  })
}

function createParser(headers: IncomingHttpHeaders, maxFileBytes: number): busboy.Busboy {
  try {
    return busboy({ headers, defParamCharset: 'utf8', limits: { fileSize: maxFileBytes, ...FIELD_LIMITS } })
  } catch (error) {
    throw new HttpRefusal(400, error instanceof Error ? error.message : undefined)
  }
}

async function saveContent(content: Readable, folder: string, signal: AbortSignal) {
  mkdirSync(folder, { recursive: true })
  const file = path.join(folder, `${randomUUID()}.part`)
  const hash = createHash('sha256')
  let size = 0
  const measure = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      size += chunk.length
      hash.update(chunk)
      done(null, chunk)
    },
  })
  try {
    // The content is on the disk before anything names it.
    await pipeline(content, measure, createWriteStream(file, { flush: true }), { signal })
  } catch (error) {
    await rm(file, { force: true })
    throw error
  }
  return { path: file, size, sha256: hash.digest('hex') }
}

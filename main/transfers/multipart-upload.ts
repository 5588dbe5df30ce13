import { randomUUID } from 'node:crypto'
import type { FileHandle } from 'node:fs/promises'
import http, { type ClientRequest } from 'node:http'
import https from 'node:https'
import { systemAgent } from '#main/lib/system-network'
import { buildMultipartFraming, type MultipartForm } from './multipart-framing'

const UPLOAD_STREAM_CHUNK_BYTES = 64 * 1024
const MAX_UPLOAD_RESPONSE_BYTES = 1024 * 1024

export interface MultipartUploadOptions extends Partial<MultipartForm> {
  readonly url: string
  readonly file: Pick<FileHandle, 'read'>
  readonly size: number
  readonly token: string
  readonly headers?: Readonly<Record<string, string>>
  readonly signal: AbortSignal
  /** Stays below 1 until the whole body is written. */
  onProgress(fraction: number): void
  onTransferStarted?(): void
  /** Called once, when the file is no longer read: the body is written, or the upload has ended. */
  onBodyFlushed?(): void
}

export interface UploadResponse {
  readonly status: number
  readonly body: string
}

function toAbortError({ reason }: AbortSignal): Error {
  if (reason instanceof Error && reason.name === 'AbortError') return reason
  return Object.assign(new Error('Upload was aborted'), { name: 'AbortError' })
}

function openRequest(options: MultipartUploadOptions) {
  const { size, token, signal } = options
  const url = URL.canParse(options.url) ? new URL(options.url) : null
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') throw new Error('invalid-upload-url')
  const boundary = `tessaloom-${randomUUID()}`
  const { prefix, suffix } = buildMultipartFraming({
    boundary,
    fields: options.fields ?? [{ name: 'type', value: 'audio' }],
    fileFieldName: options.fileFieldName ?? 'file',
    fileName: options.fileName ?? 'audio.m4a',
    fileContentType: options.fileContentType ?? 'audio/mp4',
  })
  const contentLength = prefix.length + size + suffix.length
  if (!Number.isSafeInteger(contentLength) || size <= 0) throw new Error('invalid-upload-size')
  const headers = {
    ...options.headers,
    'x-access-token': token,
    'content-type': `multipart/form-data; boundary=${boundary}`,
    'content-length': contentLength,
  }
  const request = (url.protocol === 'https:' ? https : http).request(url, {
    method: 'POST',
    headers,
    signal,
    agent: systemAgent,
  })
  return { request, prefix, suffix }
}

function readResponse(request: ClientRequest): Promise<UploadResponse> {
  return new Promise((resolve, reject) => {
    let hasResponse = false
    // A server that refuses early may close the connection while we still write. Its response decides then.
    request.on('error', (error) => hasResponse || reject(error))
    request.once('response', (response) => {
      hasResponse = true
      const chunks: Buffer[] = []
      let byteCount = 0
      response.on('data', (chunk: Buffer) => {
        byteCount += chunk.length
        if (byteCount > MAX_UPLOAD_RESPONSE_BYTES) reject(new Error('invalid-upload-response'))
        else chunks.push(chunk)
      })
      response.on('error', () => reject(new Error('upload-response-aborted')))
      response.on('end', () => resolve({ status: response.statusCode ?? 0, body: Buffer.concat(chunks).toString() }))
    })
  })
}

/** Resolves with false if the request ended before the bytes were written. Only then may the buffer be reused. */
function write(request: ClientRequest, bytes: Uint8Array): Promise<boolean> {
  if (request.destroyed) return Promise.resolve(false)
  return new Promise((resolve) => {
    const onClose = () => resolve(false)
    request.once('close', onClose)
    request.write(bytes, (error) => {
      request.off('close', onClose)
      resolve(!error)
    })
  })
}

/**
 * Posts a file as multipart form data through one 64 KiB buffer. Any status is a result. Callers tell failures by
 * their message, and a cancellation by the name "AbortError".
 */
export async function uploadMultipartFileFromDisk(options: MultipartUploadOptions): Promise<UploadResponse> {
  const { file, size, signal, onProgress } = options
  if (signal.aborted) throw toAbortError(signal)
  const { request, prefix, suffix } = openRequest(options)
  let sentBytes = 0
  let hasReportedEnd = false

  async function sendBody(): Promise<void> {
    options.onTransferStarted?.()
    if (!(await write(request, prefix))) return
    const buffer = new Uint8Array(UPLOAD_STREAM_CHUNK_BYTES)
    while (sentBytes < size) {
      const { bytesRead } = await file.read(buffer, 0, Math.min(buffer.length, size - sentBytes), sentBytes)
      if (bytesRead === 0) throw new Error('source-file-changed')
      if (!(await write(request, buffer.subarray(0, bytesRead))) || request.destroyed) return
      sentBytes += bytesRead
      onProgress(Math.min(0.99, sentBytes / size))
    }
    if (!(await write(request, suffix)) || request.destroyed) return
    request.end()
    hasReportedEnd = true
    onProgress(1)
  }

  const responding = readResponse(request)
  const sending = sendBody().finally(options.onBodyFlushed)
  try {
    const response = await Promise.race([responding, sending.then(() => responding)])
    signal.throwIfAborted()
    if (!hasReportedEnd && sentBytes === size && response.status >= 200 && response.status < 300) onProgress(1)
    return response
  } catch (error) {
    throw signal.aborted ? toAbortError(signal) : error
  } finally {
    request.destroy()
    // The caller closes the file next, so no read may be left running. The outcome was decided above.
    await sending.catch(() => {})
  }
}

/*
 * Uploads made-up files to a local HTTP server and records the outcome, the progress and the flush
 * callback. Each test supplies the server's listener and overrides some options; a rejection
 * becomes its message, or its name for an abort, so results and failures compare alike.
 */
import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type MultipartUploadOptions, uploadMultipartFileFromDisk } from './multipart-upload'

/**
 * One tebibyte, far more than a connection buffers, so an upload of this size is still writing
 * when the server answers or the abort comes.
 */
const HUGE = 2 ** 40

/** A file of this many letters "x". */
function fileOf(size: number): MultipartUploadOptions['file'] {
  // At the end of the file this reads 0 bytes. With 2 letters and a declared size of 3, the first
  // read gives 2 and the second min(1, 2 - 2) = 0, which the upload reports as a changed file.
  const read = async (buffer: Uint8Array, _: number, length: number, position: number) => ({
    buffer: buffer.fill(0x78),
    bytesRead: Math.min(length, size - position),
  })
  return { read } as MultipartUploadOptions['file']
}

async function upload(listener: RequestListener, options: Partial<MultipartUploadOptions> = {}) {
  const server = createServer(listener).listen(0, '127.0.0.1')
  await once(server, 'listening')
  // Closing the server alone would wait for connections that a test leaves open.
  onTestFinished(() => server.close().closeAllConnections())
  const progress: number[] = []
  const onBodyFlushed = vi.fn()
  const outcome = await uploadMultipartFileFromDisk({
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    file: fileOf(HUGE),
    size: 3,
    token: 'secret',
    signal: new AbortController().signal,
    onProgress: (fraction) => progress.push(fraction),
    onBodyFlushed,
    ...options,
  }).catch((error: Error) => (error.name === 'AbortError' ? error.name : error.message))
  return { outcome, progress, onBodyFlushed }
}

/**
 * The boundary is random, so the echo replaces it with "B" to make the body comparable.
 */
const echo: RequestListener = (request, response) =>
  void text(request).then(
    (body) => response.end(`${request.headers['x-access-token']} ${body.replace(/tessaloom-[\w-]{36}/g, 'B')}`),
    () => response.destroy(),
  )

test('the form holds the fields that are not blank, then the file; the token cannot be overridden', async () => {
  const fields = [
    { name: 'noteId', value: ' ' },
    { name: 'fileId', value: 'f' },
  ]
  // Header names ignore case, so this entry competes with the upload's own token header. The
  // upload sets its own after the caller's, and the later one wins.
  const { outcome, progress, onBodyFlushed } = await upload(echo, { fields, headers: { 'X-Access-Token': 'forged' } })
  expect(outcome).toEqual({
    status: 200,
    body:
      'secret --B\r\nContent-Disposition: form-data; name="fileId"\r\n\r\nf\r\n' +
      '--B\r\nContent-Disposition: form-data; name="file"; filename="audio.m4a"\r\nContent-Type: audio/mp4\r\n\r\nxxx\r\n--B--\r\n',
  })
  // The one chunk gives 3 / 3 = 1, which is capped at 0.99. The 1 follows once the closing
  // boundary is written.
  expect(progress).toEqual([0.99, 1])
  expect(onBodyFlushed).toHaveBeenCalledOnce()
})

test.each<[string, RequestListener, Partial<MultipartUploadOptions>]>([
  ['invalid-upload-url', echo, { url: 'file:///tmp/x' }],
  ['invalid-upload-field', echo, { fields: [{ name: 'noteId', value: 'a\r\nb' }] }],
  ['invalid-upload-size', echo, { size: 0 }],
  ['source-file-changed', echo, { file: fileOf(2) }],
  ['invalid-upload-response', (_, response) => void response.end(Buffer.alloc(1024 * 1024 + 1)), {}],
  ['upload-response-aborted', (_, response) => void response.write('{', () => response.destroy()), {}],
])('fails with %s', async (message, listener, options) => {
  expect((await upload(listener, options)).outcome).toBe(message)
})

test('an early refusal and an abort both end an upload that the server does not read', async () => {
  // Nobody reads the body, so a write stays pending until the request is destroyed. The response
  // has to settle the upload without waiting for it.
  const refused = await upload((_, response) => void response.writeHead(413).end(), { size: HUGE })
  const controller = new AbortController()
  // The reason is a plain string, so the upload has to make its own error with the name
  // "AbortError".
  const aborted = await upload(() => controller.abort('no longer needed'), { size: HUGE, signal: controller.signal })
  expect([refused.outcome, aborted.outcome]).toEqual([{ status: 413, body: '' }, 'AbortError'])
  for (const { progress, onBodyFlushed } of [refused, aborted]) {
    expect(progress).not.toContain(1)
    // The callback also comes for a body that was never finished, since it tells that the file is
    // no longer read.
    expect(onBodyFlushed).toHaveBeenCalledOnce()
  }
})

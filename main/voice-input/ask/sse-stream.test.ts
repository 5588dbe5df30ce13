/*
 * Feeds one fixed text to `readSseStream`, first whole and then byte by byte, and expects the same
 * frames both times.
 */
import { expect, test } from 'vitest'
import { readSseStream, type SseFrame } from './sse-stream'

const STREAM = [
  ': comment\n\n',
  'event: delta\r\ndata: {"text":\r\ndata:"größer"}\r\nid: 1\r\n\r\n',
  'data: unnamed\n\n',
  'event: done\ndata: {}',
].join('')

async function readAll(chunks: Iterable<Uint8Array>): Promise<SseFrame[]> {
  const frames: SseFrame[] = []
  async function* body() {
    yield* chunks
  }
  // `void` makes the callback return undefined; the number from `push` would count as a result and
  // stop the reading after one frame.
  await readSseStream(body(), new AbortController().signal, (frame) => void frames.push(frame))
  return frames
}

test('parses the same frames however the body is split, including an unterminated last one', async () => {
  const bytes = new TextEncoder().encode(STREAM)
  const frames = await readAll([bytes])
  expect(frames).toEqual([
    { event: 'delta', data: '{"text":\n"größer"}' },
    { event: '', data: 'unnamed' },
    { event: 'done', data: '{}' },
  ])
  // Single bytes split `ö` and each `\r\n` across chunks.
  expect(await readAll([...bytes].map((byte) => Uint8Array.of(byte)))).toEqual(frames)
})

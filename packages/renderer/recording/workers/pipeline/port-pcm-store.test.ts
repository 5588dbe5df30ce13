/*
 * Runs the port store over a real message channel whose far end applies writes and truncations to
 * a buffer. The tests can thus compare the bytes that arrived and also the requests that carried
 * them. Nothing is sent before `flush`, so each test writes first, flushes, and only then looks at
 * the far end.
 */
import { expect, onTestFinished, test } from 'vitest'
import { createPcmPortClient } from '../../vault/pcm-port-client'
import { createPortPcmStore } from './port-pcm-store'

/**
 * 200 ms at 16 kHz are 3,200 samples, times 2 bytes, times 2 channels.
 */
const FRAME_BYTES = 12_800

/** A store over a real port, whose other end keeps the payload. */
function openStore(payload = Buffer.alloc(0)) {
  const { port1, port2 } = new MessageChannel()
  // Closing one end closes the channel. An open port could keep the test process alive.
  onTestFinished(() => port1.close())
  const core = { payload, requests: [] as string[], isSyncFailing: false }
  port2.onmessage = ({ data: { id, type, offset, buffer, logicalByteLength } }) => {
    core.requests.push(type)
    if (type === 'truncate') core.payload = core.payload.subarray(0, logicalByteLength)
    if (type === 'write') {
      // Grows the payload with zeros up to the end of the write but never shortens it, so
      // leftovers stay visible unless a truncate was sent.
      core.payload = Buffer.concat([core.payload], Math.max(core.payload.length, offset + buffer.byteLength))
      core.payload.set(new Uint8Array(buffer), offset)
    }
    const isRefused = type === 'sync' && core.isSyncFailing
    port2.postMessage(isRefused ? { type: 'error', id, code: 'io-failed' } : { type: 'ack', id })
  }
  const client = createPcmPortClient({ port: port1, recordingId: 'a', channels: 2, resumeTailFrame: null })
  return { core, store: createPortPcmStore(client, payload.length) }
}

const frameOf = (value: number) => new Uint8Array(FRAME_BYTES).fill(value)

test('a backlog far beyond what the port allows in flight arrives whole and in order', async () => {
  const { core, store } = openStore()
  // Each frame is filled with its own number, so a swapped one would show. At 16 frames per write,
  // the 80 make five writes.
  const frames = Array.from({ length: 80 }, (_, seq) => frameOf(seq))
  for (const [seq, frame] of frames.entries()) store.writeFrame(seq, frame)
  await store.flush()
  expect(core.payload.equals(Buffer.concat(frames))).toBe(true)
})

test('a flush is one write, and after a failed sync the next one sends the audio again', async () => {
  const { core, store } = openStore()
  store.writeFrame(0, frameOf(1), 400)
  core.isSyncFailing = true
  await expect(store.flush()).rejects.toMatchObject({ code: 'io-failed' })
  core.isSyncFailing = false
  // The first write had arrived and only its sync was refused. With the payload emptied, just a
  // second write can bring the 400 bytes back.
  core.payload = Buffer.alloc(0)
  await store.flush()
  expect(core.payload).toHaveLength(400)

  core.requests.length = 0
  store.writeFrame(0, frameOf(2))
  store.writeFrame(1, frameOf(3), 8)
  await store.flush()
  // Nothing has changed since the flush before, so this one must send no request.
  await store.flush()
  expect(core.requests).toEqual(['write', 'sync'])
  expect(core.payload.equals(Buffer.concat([frameOf(2), frameOf(3)], FRAME_BYTES + 8))).toBe(true)
})

test('bytes beyond the point of a resume do not stay behind the new audio', async () => {
  const { core, store } = openStore(Buffer.alloc(3 * FRAME_BYTES, 9))
  store.truncateFrames(1)
  // The size falls from 38,400 bytes to 12,800 and grows to 12,808. That is still below what was
  // synced, so the flush truncates before it writes.
  store.writeFrame(1, frameOf(1), 8)
  await store.flush()
  expect(core.payload.equals(Buffer.concat([frameOf(9), frameOf(1)], FRAME_BYTES + 8))).toBe(true)
})

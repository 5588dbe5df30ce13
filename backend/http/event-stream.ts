import type { ServerResponse } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ControlEffect } from '#shared/backend-api/control'

interface StreamFrame {
  readonly id: number | null
  readonly event: string
  readonly data: unknown
}

export interface EventStream {
  /** Frames get sequential ids unless they have their own, as in a replay; null means no id. */
  send(event: string, data: unknown, id?: number | null): void
  end(): void
  /** Fires when the client has left. */
  readonly signal: AbortSignal
}

const HEARTBEAT_AFTER_MS = 15_000

/** Sends server-sent events in order, with the faults that a test has injected. */
export function openEventStream(
  response: ServerResponse,
  faults: NonNullable<ControlEffect['stream']> = {},
): EventStream {
  const left = new AbortController()
  let lastId = 0
  let sentFrames = 0
  let queue = Promise.resolve()
  const heartbeat = setInterval(() => send('heartbeat', {}, null), HEARTBEAT_AFTER_MS)

  function leave(): void {
    clearInterval(heartbeat)
    left.abort()
  }
  response.on('close', leave)
  // The client may have left before its request was understood.
  if (response.destroyed) leave()
  response.writeHead(200, { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-store' })
  response.flushHeaders()

  async function deliver({ id, event, data }: StreamFrame): Promise<void> {
    if (faults.pauseMs !== undefined) await sleep(faults.pauseMs)
    if (left.signal.aborted) return
    const text = sentFrames === faults.badFrameAt ? '{damaged' : JSON.stringify(data)
    const frame = Buffer.from(`${id === null ? '' : `id: ${id}\n`}event: ${event}\ndata: ${text}\n\n`)
    for (const bytes of faults.splitBytes ? [...frame].map((byte) => Buffer.of(byte)) : [frame]) await write(bytes)
    sentFrames += 1
    if (sentFrames === faults.cutAfter) response.destroy()
  }

  /** Waits for each write to be flushed, so that writes are not merged or lost by a cut. */
  function write(bytes: Buffer): Promise<unknown> {
    return new Promise((resolve) => response.write(bytes, resolve))
  }

  function enqueue(step: () => void | Promise<void>): void {
    queue = queue.then(step)
  }

  function send(event: string, data: unknown, id: number | null = lastId + 1): void {
    lastId = id ?? lastId
    heartbeat.refresh()
    enqueue(() => deliver({ id, event, data }))
  }

  return {
    signal: left.signal,
    send,
    end: () => {
      if (faults.noEnd) return
      enqueue(() => {
        response.end()
      })
    },
  }
}

import type { z } from 'zod'
import { createDeferred } from '#shared/async/deferred'
import {
  MAX_TRANSCODE_READ_CHUNK_BYTES,
  MAX_TRANSCODE_WRITE_CHUNK_BYTES,
  type TranscodePortReply,
  transcodePortRequestSchema,
} from '#shared/recording-domain/port-messages'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { classifyFsError } from '../disk/fs-errors'
import type { PortConnection } from './port-connection'
import type { PortService } from './port-service'
import type { TranscodeOutput, TranscodeSession } from './transcode-session'

type Request = z.output<typeof transcodePortRequestSchema>

/** `onOutput` learns whether the owner still wants the output, and is awaited before the reply. */
export function createTranscodePortService(
  session: TranscodeSession,
  onOutput: (output: TranscodeOutput, isWanted: boolean) => Promise<void>,
): PortService<Request> {
  const ended = createDeferred()
  /** A finalize or an abort has started. */
  let isSettled = false
  let isTornDown = false

  async function perform(request: Request): Promise<TranscodePortReply | null> {
    const { id } = request
    switch (request.type) {
      case 'readPcm':
        if (request.end - request.start > MAX_TRANSCODE_READ_CHUNK_BYTES) throw new VaultError('invalid-key')
        return { type: 'pcm', id, buffer: (await session.readPcm(request.start, request.end)).buffer }
      case 'writeOut':
        if (request.buffer.length > MAX_TRANSCODE_WRITE_CHUNK_BYTES) throw new VaultError('invalid-key')
        await session.writeOut(request.offset, request.buffer)
        return { type: 'ok', id }
      case 'finalize': {
        const output = await session.finalize(request.fastStartRelocate)
        await onOutput(output, !isTornDown)
        const { byteLength, fastStartRelocated } = output
        return isTornDown ? null : { type: 'finalized', id, byteLength, fastStartRelocated }
      }
      case 'abort':
        await session.abort()
        return { type: 'ok', id }
    }
  }

  async function answer(request: Request, connection: PortConnection): Promise<void> {
    const { id, type } = request
    if (isSettled) return connection.reply({ type: 'error', id, code: 'aborted' })
    const isLast = type === 'finalize' || type === 'abort'
    isSettled = isLast
    const reply = await perform(request).catch((cause) => ({ type: 'error', id, code: classifyFsError(cause) }))
    if (reply !== null) connection.reply(reply)
    if (isLast) ended.resolve()
  }

  function tearDown(): Promise<void> {
    isTornDown = true
    if (!isSettled) void session.abort().then(ended.resolve)
    isSettled = true
    return ended.promise
  }

  return {
    schema: transcodePortRequestSchema,
    ended: ended.promise,
    onRequest: (request, connection) => void answer(request, connection),
    // A worker may close its end right after "finalize"; its output is still published.
    disconnect: () => void (isSettled || tearDown()),
    tearDown,
  }
}

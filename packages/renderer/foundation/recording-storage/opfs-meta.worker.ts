/*
 * Runs in the worker: it hands each message to the handler for its type and posts one reply with
 * the same id, where a rejection becomes an 'err' reply with a code. A message of an unknown type
 * gets no reply. Messages are not queued, so handlers can overlap at their awaits.
 */
import { classifyOpfsError } from './opfs-errors'
import { createOpfsMetaHandlers } from './opfs-meta-handlers'
import type { OpfsMetaReply, OpfsMetaRequest, OpfsMetaSuccess } from './opfs-meta-messages'

/**
 * Created once, so ids of open sinks and outputs stay valid from one message to the next.
 */
const handlers = createOpfsMetaHandlers()

async function answer(request: OpfsMetaRequest): Promise<void> {
  // The types cannot say that a handler belongs to its own request.
  const handler = handlers[request.type] as ((request: OpfsMetaRequest) => Promise<OpfsMetaSuccess>) | undefined
  if (handler === undefined) return
  const { id } = request
  const reply: OpfsMetaReply = await handler(request).then(
    (success) => ({ ...success, id }),
    (cause: unknown) => ({ type: 'err', id, code: classifyOpfsError(cause) }),
  )
  // The tail frame's memory is moved to the page instead of copied.
  const tail = reply.type === 'pcm-sink-opened' ? reply.resumeTailFrame?.buffer : undefined
  self.postMessage(reply, { transfer: tail ? [tail] : [] })
}

self.addEventListener('message', ({ data }: MessageEvent<OpfsMetaRequest>) => void answer(data))

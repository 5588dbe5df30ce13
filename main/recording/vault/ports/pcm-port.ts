import type { z } from 'zod'
import { createDeferred } from '#shared/async/deferred'
import {
  MAX_PCM_PORT_WRITE_BYTES,
  type PcmPortReply,
  pcmPortRequestSchema,
} from '#shared/recording-domain/port-messages'
import { type VaultResult, vaultErr } from '#shared/recording-domain/storage/vault-result'
import type { PcmWriter } from './pcm-writer'
import type { PortService } from './port-service'

type Request = z.output<typeof pcmPortRequestSchema>

export interface PcmPortService extends PortService<Request> {
  /** Throws if the sync fails; the port is closed either way. */
  emergencySyncClose(): void
}

function toReply(id: number, result: VaultResult<unknown>): PcmPortReply {
  if (!result.ok) return { type: 'error', id, code: result.code }
  return typeof result.value === 'number' ? { type: 'ack', id, size: result.value } : { type: 'ack', id }
}

export function createPcmPortService(writer: PcmWriter): PcmPortService {
  const ended = createDeferred()
  const tearDown = () => writer.flushAndClose().then(ended.resolve)

  function perform(request: Request): Promise<VaultResult<unknown>> {
    switch (request.type) {
      case 'write':
        if (request.buffer.length > MAX_PCM_PORT_WRITE_BYTES) return Promise.resolve(vaultErr('invalid-key'))
        return writer.writeAt(request.offset, request.buffer, request.truncateTo)
      case 'truncate':
        return writer.truncate(request.logicalByteLength)
      case 'sync':
        return writer.sync()
      case 'size':
        return writer.getPayloadSize()
      case 'close':
        return writer.close()
    }
  }

  return {
    schema: pcmPortRequestSchema,
    ended: ended.promise,
    onRequest(request, connection) {
      void perform(request).then((result) => {
        connection.reply(toReply(request.id, result))
        if (request.type !== 'close') return
        connection.close()
        ended.resolve()
      })
    },
    disconnect: () => void tearDown(),
    tearDown,
    emergencySyncClose() {
      try {
        writer.emergencySyncClose()
      } finally {
        void tearDown()
      }
    },
  }
}

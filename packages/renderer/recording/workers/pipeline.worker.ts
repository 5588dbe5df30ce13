import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import { createPcmPortClient } from '../vault/pcm-port-client'
import type { FrameStore } from './pipeline/framing-engine'
import { openOpfsPcmStore } from './pipeline/opfs-pcm-store'
import { createPipelineDispatcher } from './pipeline/pipeline-dispatcher'
import type { OpenPipelineMessage, PipelineInbound } from './pipeline/pipeline-messages'
import { createPortPcmStore } from './pipeline/port-pcm-store'

async function openPipelineStore({ sessionId, channels, resume, transport }: OpenPipelineMessage): Promise<FrameStore> {
  if (transport.kind === 'opfs') return openOpfsPcmStore({ sessionId, channels, ...transport })
  const { port, resumeTailFrame } = transport
  const client = createPcmPortClient({ port, recordingId: sessionId, channels, resumeTailFrame })
  const size = await client.getPayloadSize()
  if (size.ok) return createPortPcmStore(client, size.value, resume)
  await client.close()
  return unwrapVaultResult(size, `Failed to query PCM payload size: ${size.code}`)
}

const dispatch = createPipelineDispatcher({
  post: (message, transfer) => self.postMessage(message, { transfer }),
  openStore: openPipelineStore,
})

self.addEventListener('message', ({ data }: MessageEvent<PipelineInbound>) => dispatch(data))

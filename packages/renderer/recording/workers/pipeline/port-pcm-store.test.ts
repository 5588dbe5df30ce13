import { expect, onTestFinished, test } from 'vitest'
import { createPcmPortClient } from '../../vault/pcm-port-client'
import { createPortPcmStore } from './port-pcm-store'

test('a backlog far beyond what the port allows in flight arrives whole and in order', async () => {
  const { port1, port2 } = new MessageChannel()
  onTestFinished(() => port1.close())
  const requests: (number | string)[] = []
  port2.onmessage = ({ data }) => {
    requests.push(data.offset ?? data.type)
    port2.postMessage({ type: 'ack', id: data.id })
  }
  const store = createPortPcmStore(
    createPcmPortClient({ port: port1, recordingId: 'a', channels: 2, resumeTailFrame: null }),
    0,
  )
  const seqs = Array.from({ length: 200 }, (_, seq) => seq)
  for (const seq of seqs) store.writeFrame(seq, new Uint8Array(12_800))
  await store.flush()
  expect(requests).toEqual([...seqs.map((seq) => seq * 12_800), 'sync'])
})

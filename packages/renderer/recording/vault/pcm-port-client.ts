/*
 * Turns the messages of a port into promises. Each request gets an id and an entry in the pending
 * map, and the reply with that id settles it and releases its bytes. Writes are refused once too
 * many bytes await replies, so the caller has to watch the results or the in-flight count. After
 * shutdown, whether by close or by the other end, pending and later requests end as 'aborted'.
 */
import { type PcmPortRequest, pcmPortReplySchema } from '#shared/recording-domain/port-messages'
import { isCount, toExactBuffer } from '#shared/recording-domain/storage/bytes'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'

/** 14 seconds of mono or 7 seconds of stereo. */
const DEFAULT_MAX_PENDING_BYTES = 448_000

type PersistFailureReason = 'storage-full' | 'io'

export interface PcmPortClientOptions {
  readonly port: MessagePort
  readonly recordingId: string
  readonly channels: PcmChannels
  readonly resumeTailFrame: Uint8Array | null
  /** The most write bytes that may await their reply. A write beyond that fails instead of waiting. */
  readonly maxPendingBytes?: number
  /** Called when a write, truncate or sync fails for any reason but an abort. */
  onPersistFailed?(reason: PersistFailureReason): void
}

/** The worker's end of a PCM port. Offsets and lengths count payload bytes. It keeps no copy of what it sent. */
export interface PcmPortClient extends Pick<PcmPortClientOptions, 'recordingId' | 'channels' | 'resumeTailFrame'> {
  readonly maxPendingBytes: number
  getInFlightBytes(): number
  isClosed(): boolean
  writeAt(offset: number, bytes: Uint8Array, options?: { readonly truncateTo?: number }): Promise<VaultResult>
  truncate(logicalByteLength: number): Promise<VaultResult>
  sync(): Promise<VaultResult>
  getPayloadSize(): Promise<VaultResult<number>>
  close(): Promise<VaultResult>
}

/**
 * The conditional type applies Omit to each member of the union separately. A plain Omit would
 * keep only the fields that all requests share.
 */
type WithoutId<Request> = Request extends unknown ? Omit<Request, 'id'> : never

/** The reply's `size`, or 0 for replies without one. */
type Answer = VaultResult<number>

export function createPcmPortClient(options: PcmPortClientOptions): PcmPortClient {
  const { port, recordingId, channels, resumeTailFrame, onPersistFailed } = options
  const { maxPendingBytes = DEFAULT_MAX_PENDING_BYTES } = options
  // The byteCount values in this map add up to inFlightBytes, so entries may only be added in send
  // and removed in settle.
  const pending = new Map<number, { readonly byteCount: number; resolve(answer: Answer): void }>()
  let nextId = 1
  let inFlightBytes = 0
  let isClosed = false

  function settle(id: number, answer: Answer): void {
    const request = pending.get(id)
    // A second or unknown reply is ignored, so the bytes of a request are subtracted only once.
    if (request === undefined) return
    pending.delete(id)
    inFlightBytes -= request.byteCount
    request.resolve(answer)
  }

  function onMessage({ data }: MessageEvent<unknown>): void {
    const reply = pcmPortReplySchema.safeParse(data).data
    if (reply) settle(reply.id, reply.type === 'error' ? vaultErr(reply.code) : vaultOk(reply.size ?? 0))
  }

  function shutDown(): void {
    isClosed = true
    port.removeEventListener('message', onMessage)
    port.removeEventListener('close', shutDown)
    for (const id of pending.keys()) settle(id, vaultErr('aborted'))
    port.close()
  }

  function send(request: WithoutId<PcmPortRequest>, byteCount = 0): Promise<Answer> {
    if (isClosed) return Promise.resolve(vaultErr('aborted'))
    return new Promise((resolve) => {
      const id = nextId++
      // The entry has to exist before posting, since settle in the catch block looks it up to
      // resolve the promise and give the bytes back.
      pending.set(id, { byteCount, resolve })
      inFlightBytes += byteCount
      try {
        port.postMessage({ ...request, id })
      } catch {
        settle(id, vaultErr('aborted'))
      }
    })
  }

  function reportFailure(answer: Answer): VaultResult {
    if (answer.ok) return vaultOk()
    // Codes other than 'storage-full' are reported as 'io'. An abort only reaches the caller
    // through the result.
    if (answer.code !== 'aborted') onPersistFailed?.(answer.code === 'storage-full' ? 'storage-full' : 'io')
    return answer
  }

  port.addEventListener('message', onMessage)
  // The core closes its end at quit. Not every browser reports that.
  port.addEventListener('close', shutDown)
  // Listeners added with addEventListener don't start a port, unlike setting onmessage. Without
  // this call no reply would be delivered.
  port.start()

  return {
    recordingId,
    channels,
    resumeTailFrame,
    maxPendingBytes,
    getInFlightBytes: () => inFlightBytes,
    isClosed: () => isClosed,
    async writeAt(offset, bytes, { truncateTo } = {}) {
      if (isClosed) return vaultErr('aborted')
      if (!isCount(offset) || !isCount(truncateTo ?? 0)) return vaultErr('invalid-key')
      // With offset 10 and truncateTo 8 the difference is -2, so no bytes are kept, but the write
      // is still sent and carries the truncation.
      const sent = truncateTo === undefined ? bytes : bytes.subarray(0, Math.max(0, truncateTo - offset))
      // Counts the bytes left after the cut. Reaching the limit exactly is allowed, but a single
      // write larger than the limit fails even when nothing is pending.
      if (inFlightBytes + sent.length > maxPendingBytes) return reportFailure(vaultErr('io-failed'))
      const write = { type: 'write', offset, buffer: toExactBuffer(sent) } as const
      return reportFailure(await send(truncateTo === undefined ? write : { ...write, truncateTo }, sent.length))
    },
    truncate: async (logicalByteLength) => reportFailure(await send({ type: 'truncate', logicalByteLength })),
    sync: async () => reportFailure(await send({ type: 'sync' })),
    // A failure here goes to the caller only and is not reported through onPersistFailed.
    getPayloadSize: () => send({ type: 'size' }),
    async close() {
      if (isClosed) return vaultOk()
      const answer = await send({ type: 'close' })
      // Runs even when the close request failed, and ends whatever is still unanswered. A further
      // close then succeeds at once.
      shutDown()
      return answer.ok ? vaultOk() : answer
    },
  }
}

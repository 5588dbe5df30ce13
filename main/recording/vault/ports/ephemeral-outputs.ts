import { MAX_TRANSCODE_READ_CHUNK_BYTES } from '#shared/recording-domain/port-messages'
import { isValidRange } from '#shared/recording-domain/storage/bytes'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { toVaultResult } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'
import type { TranscodeOutput } from './transcode-session'

/** Finished restore files in the scratch folder. Each is readable by its page until that page releases it or goes. */
export function createEphemeralOutputs({ fs, warn }: VaultDisk) {
  const outputs = new Map<string, TranscodeOutput & { readonly ownerId: string }>()

  function find(sessionId: string, ownerId: string): TranscodeOutput | undefined {
    const output = outputs.get(sessionId)
    if (output !== undefined && output.ownerId !== ownerId) throw new VaultError('ownership-mismatch')
    return output
  }

  function cleanup(sessionId: string, ownerId: string) {
    return toVaultResult(async () => {
      const output = find(sessionId, ownerId)
      if (output === undefined) return
      outputs.delete(sessionId)
      await fs.deleteDurably(output.file).catch((cause) => {
        warn('Failed to clean up ephemeral transcode output', cause)
        throw cause
      })
    })
  }

  return {
    add: (sessionId: string, ownerId: string, output: TranscodeOutput) =>
      void outputs.set(sessionId, { ...output, ownerId }),
    readRange: (sessionId: string, ownerId: string, start: number, end: number) =>
      toVaultResult(() => {
        if (end < start || end - start > MAX_TRANSCODE_READ_CHUNK_BYTES) throw new VaultError('invalid-key')
        const output = find(sessionId, ownerId)
        if (output === undefined) throw new VaultError('not-found')
        if (!isValidRange(start, end, output.byteLength)) throw new VaultError('invalid-key')
        return fs.readOnDemandRange(output.file, start, end - start)
      }),
    cleanup,
    /** Without an owner, removes everybody's. */
    async cleanupAll(ownerId?: string): Promise<void> {
      const owned = [...outputs].filter(([, output]) => output.ownerId === (ownerId ?? output.ownerId))
      await Promise.all(owned.map(([sessionId, output]) => cleanup(sessionId, output.ownerId)))
    },
  }
}

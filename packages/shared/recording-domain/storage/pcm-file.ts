import { alignPcmPayload } from './pcm-geometry'
import {
  decodePcmHeader,
  encodePcmHeader,
  PCM_HEADER_BYTES,
  type PcmFileStatus,
  type PcmHeader,
  type PcmHeaderInput,
} from './pcm-header'
import { VaultError } from './vault-result'

export type ValidPcmFile = Extract<PcmFileStatus, { status: 'valid' }>

/** `head` holds the file's first 4096 bytes, or all of a shorter file. */
export function describePcmFile(head: Uint8Array, fileSize: number, recordingId: string): PcmFileStatus {
  const decoded = decodePcmHeader(head, recordingId)
  if (!decoded.ok) return { status: 'corrupted-header', reason: decoded.reason, hasNonEmptyBytes: fileSize > 0 }
  const { header } = decoded
  const payloadBytes = Math.max(0, fileSize - PCM_HEADER_BYTES)
  return { status: 'valid', header, geometry: alignPcmPayload(payloadBytes, header.channels) }
}

export function requireValidPcm(status: PcmFileStatus | null): ValidPcmFile {
  if (status === null) throw new VaultError('not-found')
  if (status.status !== 'valid') throw new VaultError('corrupted')
  return status
}

/** Decodes what it encoded, so that no file is created that could not be opened again. */
export function preparePcmHeader(input: PcmHeaderInput): {
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly header: PcmHeader
} {
  try {
    const bytes = encodePcmHeader(input)
    const decoded = decodePcmHeader(bytes, input.recordingId)
    if (decoded.ok) return { bytes, header: decoded.header }
  } catch {
    // The encoder rejects the input, which is the same failure as below.
  }
  throw new VaultError('invalid-key')
}

// What a firmware package must satisfy before a ring gets it.
import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import type { RingFirmwarePackage } from '#shared/backend-api/devices'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { MAX_VOICE_INPUT_RING_FIRMWARE_BYTES } from '#shared/ring-domain/ring-limits'

const SHA256_HEX_PATTERN = /^[0-9a-f]{64}$/

export type CloudDescriptor = Pick<RingFirmwarePackage, 'downloadUrl' | 'sha256' | 'fileSize'>

export interface ExpectedPackage {
  readonly url: URL
  readonly sha256: string
  readonly fileSize: number | null
}

export const integrityFailed = (message?: string) => new RingDomainError('RING_FIRMWARE_INTEGRITY_FAILED', { message })
export const downloadFailed = (message: string, cause?: unknown) =>
  new RingDomainError('RING_FIRMWARE_DOWNLOAD_FAILED', { message, cause })

export function isValidPositiveFirmwareSize(size: number): boolean {
  return Number.isSafeInteger(size) && size > 0 && size <= MAX_VOICE_INPUT_RING_FIRMWARE_BYTES
}

export function isNordicFirmwareScheme(scheme: string | null | undefined): boolean {
  return scheme?.trim().toUpperCase() === 'NORDIC'
}

export function assertHttpsFirmwareUrl(address: string): URL {
  if (!URL.canParse(address)) throw integrityFailed('Firmware download URL is invalid.')
  const url = new URL(address)
  if (url.protocol !== 'https:') throw integrityFailed('Firmware download URL must use HTTPS.')
  return url
}

export function validateCloudDescriptor({ downloadUrl, sha256, fileSize = null }: CloudDescriptor): ExpectedPackage {
  if (!downloadUrl?.trim()) throw integrityFailed('Firmware download URL is missing.')
  const url = assertHttpsFirmwareUrl(downloadUrl)
  const digest = sha256?.trim().toLowerCase() ?? ''
  if (!SHA256_HEX_PATTERN.test(digest)) throw integrityFailed('Firmware SHA-256 digest metadata is missing or invalid.')
  if (fileSize !== null && !isValidPositiveFirmwareSize(fileSize)) {
    throw integrityFailed('Firmware fileSize metadata is invalid or exceeds 32 MiB.')
  }
  return { url, sha256: digest, fileSize }
}

export function verifyFirmwareBytesIntegrity(bytes: Uint8Array, { sha256, fileSize }: ExpectedPackage): void {
  if (!isValidPositiveFirmwareSize(bytes.length)) {
    throw integrityFailed('Firmware archive byte length is empty or exceeds 32 MiB.')
  }
  if (fileSize !== null && bytes.length !== fileSize) {
    throw integrityFailed('Firmware archive byte length does not match expected fileSize.')
  }
  if (createHash('sha256').update(bytes).digest('hex') !== sha256) {
    throw integrityFailed('Firmware archive SHA-256 digest mismatch.')
  }
}

/** Reads a package that the user has picked. There is no digest to compare it with. */
export async function readLocalPackageFile(filePath: string): Promise<Uint8Array> {
  const file = filePath.trim()
  if (!/\.zip$/i.test(file)) throw integrityFailed('Local firmware package must be a .zip file.')
  const stats = await stat(file).catch((cause: unknown) => {
    throw downloadFailed('Local firmware package could not be accessed.', cause)
  })
  if (!stats.isFile() || !isValidPositiveFirmwareSize(stats.size)) {
    throw integrityFailed('Local firmware package is empty or exceeds 32 MiB.')
  }
  const bytes = await readFile(file).catch((cause: unknown) => {
    throw downloadFailed('Local firmware package could not be read.', cause)
  })
  if (!isValidPositiveFirmwareSize(bytes.length)) throw integrityFailed()
  return bytes
}

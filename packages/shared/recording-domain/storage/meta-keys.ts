import { isSafeKeySegment } from './vault-ids'

export interface OwnerBindingKey {
  readonly kind: 'owner'
  readonly environment: string
  readonly credHash: string
}

/** Names a metadata file in the vault's root. */
export type RootMetaKey = { readonly kind: 'obligations' } | OwnerBindingKey

/** Names a metadata file in a recording's directory. */
export type RecordingMetaKey =
  | { readonly kind: 'manifest' }
  | { readonly kind: 'audio-backup' }
  | { readonly kind: 'audio-export' }
  | { readonly kind: 'restored-receipt'; readonly target: 'audio' | 'backup' }

export function rootMetaBaseName(key: RootMetaKey): string | null {
  if (key.kind === 'obligations') return 'recording-obligations.v1'
  const isSafe = key.kind === 'owner' && isSafeKeySegment(key.environment) && isSafeKeySegment(key.credHash)
  return isSafe ? `owner-${key.environment}-${key.credHash}` : null
}

export function validateRootMetaKey(key: RootMetaKey): boolean {
  return rootMetaBaseName(key) !== null
}

export function recordingMetaBaseName(key: RecordingMetaKey): string | null {
  if (key.kind === 'restored-receipt') return ['audio', 'backup'].includes(key.target) ? `restored-${key.target}` : null
  return ['manifest', 'audio-backup', 'audio-export'].includes(key.kind) ? key.kind : null
}

/** 32-bit FNV-1a over UTF-16 code units, in hexadecimal without leading zeros. Stored file names depend on it. */
export function fnv1a32(text: string): string {
  let hash = 2166136261
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  return (hash >>> 0).toString(16)
}

/** The URL is hashed exactly as configured, so the core and the pages must pass the same text. */
export function deriveEnvironmentSegment(apiBaseUrl: string): string {
  return fnv1a32(apiBaseUrl)
}

export function deriveCredentialHash(token: string): string | null {
  return token === '' ? null : `token-${fnv1a32(token)}`
}

export function deriveOwnerBindingKey(apiBaseUrl: string, token: string): OwnerBindingKey | null {
  const credHash = deriveCredentialHash(token)
  return credHash === null ? null : { kind: 'owner', environment: deriveEnvironmentSegment(apiBaseUrl), credHash }
}

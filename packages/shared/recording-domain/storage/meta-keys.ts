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
  /** The text of a manifest that could not be read and was replaced. */
  | { readonly kind: 'manifest-unread' }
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
  return ['manifest', 'manifest-unread', 'audio-backup', 'audio-export'].includes(key.kind) ? key.kind : null
}

/** 32-bit FNV-1a over UTF-16 code units. It can go on from the hash of what precedes the text. */
function fnv1a(text: string, start = 2166136261): number {
  let hash = start
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  return hash >>> 0
}

/** In hexadecimal without leading zeros. Stored file names depend on it. */
export function fnv1a32(text: string): string {
  return fnv1a(text).toString(16)
}

/** Servers on this machine are one environment, since their port can change from start to start. */
const LOCAL_ENVIRONMENT = 'local'
const LOCAL_API = { start: 'http://127.0.0.1:', end: '/tessaloom/api' }
const MAX_PORT = 65_535

/** The URL is hashed exactly as configured, so the core and the pages must pass the same text. */
export function deriveEnvironmentSegment(apiBaseUrl: string): string {
  const isLocal = /^http:\/\/127\.0\.0\.1:\d+\/tessaloom\/api$/.test(apiBaseUrl)
  return isLocal ? LOCAL_ENVIRONMENT : fnv1a32(apiBaseUrl)
}

const readEnvironments = new Map([[LOCAL_ENVIRONMENT, LOCAL_ENVIRONMENT]])

/** The environment of a stored record. Older ones have the hash of a local server's URL with the port of that time. */
export function readEnvironment(stored: string): string {
  const known = readEnvironments.get(stored)
  if (known !== undefined) return known
  const hash = Number.parseInt(stored, 16)
  const start = fnv1a(LOCAL_API.start)
  let port = MAX_PORT
  while (port > 0 && fnv1a(LOCAL_API.end, fnv1a(String(port), start)) !== hash) port -= 1
  const environment = port > 0 ? LOCAL_ENVIRONMENT : stored
  readEnvironments.set(stored, environment)
  return environment
}

export function deriveCredentialHash(token: string): string | null {
  return token === '' ? null : `token-${fnv1a32(token)}`
}

export function deriveOwnerBindingKey(apiBaseUrl: string, token: string): OwnerBindingKey | null {
  const credHash = deriveCredentialHash(token)
  return credHash === null ? null : { kind: 'owner', environment: deriveEnvironmentSegment(apiBaseUrl), credHash }
}

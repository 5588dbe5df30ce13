import path from 'node:path'
import {
  type RecordingMetaKey,
  type RootMetaKey,
  recordingMetaBaseName,
  rootMetaBaseName,
} from '#shared/recording-domain/storage/meta-keys'
import { isSafeAssetId, isSafeRecordingId, isSafeRestoreId } from '#shared/recording-domain/storage/vault-ids'
import { VaultError } from '#shared/recording-domain/storage/vault-result'

export const ASSET_SUFFIX = '.bin'

export function isPathContained(root: string, target: string): boolean {
  const relative = path.relative(root, target)
  return relative !== '' && !relative.startsWith('..') && !path.isAbsolute(relative)
}

function valid(name: string | null | false): string {
  if (!name) throw new VaultError('invalid-key')
  return name
}

/**
 * Turns ids and keys into paths, or throws "invalid-key".
 *
 *     recording-obligations.v1.json, owner-<environment>-<credential hash>.json
 *     .tmp/restore-<recording id>-<restore id>-<uuid>.m4a
 *     local-<uuid>/pcm.bin, audio.m4a, manifest.json, other metadata, assets/<uuid>.bin
 */
export function createVaultLayout(rootDir: string, onSecurityViolation: (keys: string[]) => void) {
  const root = path.resolve(rootDir)

  // The id patterns already exclude separators; this is a second barrier.
  function inside(...segments: string[]): string {
    const target = path.resolve(root, ...segments)
    if (isPathContained(root, target)) return target
    onSecurityViolation(['path-traversal-blocked'])
    throw new VaultError('invalid-key')
  }

  const safeId = (recordingId: string) => valid(isSafeRecordingId(recordingId) && recordingId)

  return {
    root,
    scratchDir: path.join(root, '.tmp'),
    rootMeta: (key: RootMetaKey) => inside(`${valid(rootMetaBaseName(key))}.json`),
    recordingDir: (id: string) => inside(safeId(id)),
    meta: (id: string, key: RecordingMetaKey) => inside(safeId(id), `${valid(recordingMetaBaseName(key))}.json`),
    pcm: (id: string) => inside(safeId(id), 'pcm.bin'),
    m4a: (id: string) => inside(safeId(id), 'audio.m4a'),
    assetsDir: (id: string) => inside(safeId(id), 'assets'),
    asset: (id: string, assetId: string) =>
      inside(safeId(id), 'assets', valid(isSafeAssetId(assetId) && assetId) + ASSET_SUFFIX),
    /** A session's UUID and ".m4a" follow. */
    restorePrefix: (id: string, restoreId: string) =>
      inside('.tmp', `restore-${safeId(id)}-${valid(isSafeRestoreId(restoreId) && restoreId)}-`),
  }
}

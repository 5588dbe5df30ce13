import { createSerialQueue } from '../../async/serial-queue'
import { type RecordingMetaKey, type RootMetaKey, validateRootMetaKey } from './meta-keys'
import { commitObligationUpdate, type ObligationFiles } from './obligation-commit'
import {
  type LocalCustodyObligationDocument,
  parseLocalCustodyObligationDocumentJson,
  serializeLocalCustodyObligationDocument,
} from './obligation-document'
import {
  isValidLocalCustodyObligationUpdate,
  type LocalCustodyObligationUpdate,
  type ObligationUpdateResult,
} from './obligation-update'
import type { PcmFileStatus } from './pcm-header'
import { isSafeAssetId, isSafeRecordingId } from './vault-ids'
import {
  extractRecordingOwnerFromJson,
  isStableUidOwner,
  parseOwnerBindingJson,
  type RecordingOwner,
  sameVaultOwner,
} from './vault-owner'
import { type VaultResult, vaultErr, vaultOk } from './vault-result'

type Answer<Value = void> = Promise<VaultResult<Value>>

/** What the probe needs of a store. The core's vault and a page's bridge to it both fit. */
export interface ProbedVault {
  readRootMeta(key: RootMetaKey): Answer<string | null>
  writeRootMeta(key: RootMetaKey, text: string): Answer
  deleteRootMeta(key: RootMetaKey): Answer
  /** Without it, the probe reads, applies and writes updates itself. */
  updateObligation?(update: LocalCustodyObligationUpdate): Answer<ObligationUpdateResult>
  readMeta(recordingId: string, key: RecordingMetaKey): Answer<string | null>
  statPcm(recordingId: string): Answer<PcmFileStatus | null>
  readAsset(recordingId: string, assetId: string): Answer<Uint8Array<ArrayBuffer> | null>
  listRecordings(): Answer<string[]>
}

/** What code outside the recording engine may ask about local recordings. */
export interface VaultProbe {
  readonly owner: {
    resolve(environment: string, credHash: string): Answer<RecordingOwner | null>
    bind(environment: string, credHash: string, owner: RecordingOwner): Answer
    unbind(environment: string, credHash: string): Answer
  }
  readonly obligations: {
    read(): Answer<LocalCustodyObligationDocument | null>
    write(document: LocalCustodyObligationDocument): Answer
    update(update: LocalCustodyObligationUpdate): Answer<ObligationUpdateResult>
  }
  /** Another owner's recording reads as absent. */
  readonly peek: {
    manifest(recordingId: string, owner: RecordingOwner): Answer<string | null>
    asset(recordingId: string, owner: RecordingOwner, assetId: string): Answer<Uint8Array<ArrayBuffer> | null>
    hasRecordingDirectories(): Answer<boolean>
  }
}

function parseStored<Value>(
  stored: VaultResult<string | null>,
  parse: (text: string) => Value | null,
): VaultResult<Value | null> {
  if (!stored.ok) return stored
  if (stored.value === null) return vaultOk(null)
  const value = parse(stored.value)
  return value === null ? vaultErr('corrupted') : vaultOk(value)
}

function createOwnerProbe(vault: ProbedVault): VaultProbe['owner'] {
  async function withKey<Value>(environment: string, credHash: string, use: (key: RootMetaKey) => Answer<Value>) {
    const key = { kind: 'owner', environment, credHash } as const
    return validateRootMetaKey(key) ? use(key) : vaultErr('invalid-key')
  }
  return {
    resolve: (environment, credHash) =>
      withKey(environment, credHash, async (key) =>
        parseStored(await vault.readRootMeta(key), (text) => parseOwnerBindingJson(text, environment)),
      ),
    async bind(environment, credHash, owner) {
      if (!isStableUidOwner(owner) || owner.environment !== environment) return vaultErr('invalid-key')
      const text = JSON.stringify({ account: owner.account, environment })
      return withKey(environment, credHash, (key) => vault.writeRootMeta(key, text))
    },
    unbind: (environment, credHash) => withKey(environment, credHash, (key) => vault.deleteRootMeta(key)),
  }
}

function createObligationsProbe(vault: ProbedVault): VaultProbe['obligations'] {
  const enqueue = createSerialQueue()
  const files: ObligationFiles = {
    readDocument: () => vault.readRootMeta({ kind: 'obligations' }),
    writeDocument: (text) => vault.writeRootMeta({ kind: 'obligations' }, text),
    readManifest: (recordingId) => vault.readMeta(recordingId, { kind: 'manifest' }),
  }
  return {
    read: async () => parseStored(await files.readDocument(), parseLocalCustodyObligationDocumentJson),
    write: (document) => files.writeDocument(serializeLocalCustodyObligationDocument(document)),
    async update(update) {
      if (!isValidLocalCustodyObligationUpdate(update)) return vaultErr('invalid-key')
      return vault.updateObligation?.(update) ?? enqueue(() => commitObligationUpdate(files, update))
    },
  }
}

function createPeekProbe(vault: ProbedVault): VaultProbe['peek'] {
  /** The manifest decides; if it names nobody, the PCM header does. */
  async function findOwner(recordingId: string): Answer<RecordingOwner | null> {
    const stored = await vault.readMeta(recordingId, { kind: 'manifest' })
    const named = parseStored(stored, (text) => extractRecordingOwnerFromJson(text, recordingId))
    if (named.ok ? named.value !== null : named.code !== 'corrupted') return named
    const pcm = await vault.statPcm(recordingId)
    if (!pcm.ok) return pcm
    return vaultOk(pcm.value?.status === 'valid' ? pcm.value.header.owner : null)
  }
  return {
    async manifest(recordingId, owner) {
      if (!isSafeRecordingId(recordingId)) return vaultErr('invalid-key')
      const stored = await vault.readMeta(recordingId, { kind: 'manifest' })
      const named = parseStored(stored, (text) => extractRecordingOwnerFromJson(text, recordingId))
      if (!named.ok) return named
      return named.value !== null && sameVaultOwner(named.value, owner) ? stored : vaultOk(null)
    },
    async asset(recordingId, owner, assetId) {
      if (!isSafeRecordingId(recordingId) || !isSafeAssetId(assetId)) return vaultErr('invalid-key')
      const found = await findOwner(recordingId)
      if (!found.ok) return found
      const isOwned = found.value !== null && sameVaultOwner(found.value, owner)
      return isOwned ? vault.readAsset(recordingId, assetId) : vaultOk(null)
    },
    async hasRecordingDirectories() {
      const listed = await vault.listRecordings()
      return listed.ok ? vaultOk(listed.value.some(isSafeRecordingId)) : listed
    },
  }
}

export function createVaultProbeFromVault(vault: ProbedVault): VaultProbe {
  return { owner: createOwnerProbe(vault), obligations: createObligationsProbe(vault), peek: createPeekProbe(vault) }
}

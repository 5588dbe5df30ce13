import {
  isLocalCustodyBroadcastMessage,
  type LocalCustodyBroadcastMessage,
  toDirtyMemoIds,
} from '#shared/recording-domain/custody/custody-messages'
import type {
  LocalCustodyObligationDocument,
  ObligationEntry,
  OwnerObligations,
} from '#shared/recording-domain/storage/obligation-document'
import { normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import { type RecordingOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import { createListeners } from '#shared/state/listeners'
import type { DirtyTargetPulse } from '../custody/dirty-targets'
import type { LiveWriterSource } from '../custody/live-observation'
import type { ObligationIndexBackend } from './obligation-backend'
import {
  completeEntriesOf,
  createObligationMirror,
  hasStartupObligation,
  type MirrorStorage,
} from './obligation-mirror'
import { rebuildOwnerFromScan } from './rebuild-owner'

type IndexIssueKind = 'discovery-reconcile-failed' | 'root-index-corrupt' | 'clear-overlay-failed'

export interface OwnerObligationsResolution {
  readonly status: 'verified' | 'opfs-unavailable' | 'transient-error'
  readonly entries: OwnerObligations
  readonly hasStartup: boolean
  readonly source: 'mirror' | 'opfs-root' | 'rebuilt' | 'unavailable'
}

export interface ObligationIndexOptions {
  /** Null in a page that has no recording storage. */
  readonly backend: ObligationIndexBackend | null
  readonly storage: MirrorStorage
  readonly channel: Pick<BroadcastChannel, 'postMessage' | 'onmessage'>
  reportIndexIssue(kind: IndexIssueKind, error: unknown): void
  breadcrumb(message: string, data: Record<string, unknown>): void
}

export interface VaultCommit {
  readonly owner: RecordingOwner
  readonly recordingId: string
  readonly document: LocalCustodyObligationDocument | null
  readonly entry: ObligationEntry | null
  readonly noteId: string | null
  /** The write changed what a note shows of the recording. */
  readonly semanticChange: boolean
}

export type RecordingObligationIndex = ReturnType<typeof createRecordingObligationIndex>

function resolution(
  status: OwnerObligationsResolution['status'],
  source: OwnerObligationsResolution['source'],
  entries: OwnerObligations,
): OwnerObligationsResolution {
  return { status, source, entries, hasStartup: hasStartupObligation(entries) }
}

/** The page's view of which local recordings still need a note overlay or work at start-up. */
export function createRecordingObligationIndex(options: ObligationIndexOptions) {
  const { backend, channel, reportIndexIssue, breadcrumb } = options
  const senderId = crypto.randomUUID()
  const mirror = createObligationMirror(options.storage)
  const listeners = createListeners<[LocalCustodyBroadcastMessage?]>()
  const resolving = new Map<string, Promise<OwnerObligationsResolution>>()
  let liveWriters: LiveWriterSource | null = null

  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    if (!isLocalCustodyBroadcastMessage(data) || data.senderId === senderId) return
    if (data.type !== 'writer-dirty')
      mirror.invalidate(data.ownerKey, { distrust: data.type === 'storage-mirror-degraded' })
    listeners.emit(data)
  }

  function send(message: LocalCustodyBroadcastMessage): void {
    if (isLocalCustodyBroadcastMessage(message)) channel.postMessage(message)
  }

  function adopt(document: LocalCustodyObligationDocument, ownerKey: string): void {
    if (!mirror.adopt(document, ownerKey)) send({ type: 'storage-mirror-degraded', senderId, ownerKey })
  }

  function publish(document: LocalCustodyObligationDocument | null, message: LocalCustodyBroadcastMessage): void {
    if (document !== null) adopt(document, message.ownerKey)
    send(message)
    listeners.emit()
  }

  async function resolveFromBackend(
    from: ObligationIndexBackend,
    ownerKey: string,
  ): Promise<OwnerObligationsResolution> {
    const version = mirror.version()
    const root = await from.readRootDocument()
    const document = root.kind === 'found' ? root.document : null
    const entries = document && completeEntriesOf(document, ownerKey)
    if (document && entries) {
      if (version === mirror.version()) adopt(document, ownerKey)
      breadcrumb('rehydrated', { hasStartup: hasStartupObligation(entries) })
      return resolution('verified', 'opfs-root', entries)
    }
    if (root.kind === 'corrupt')
      reportIndexIssue('root-index-corrupt', new SyntaxError('Corrupt recording obligation index'))

    const rebuilt = await rebuildOwnerFromScan(from, document, ownerKey)
    if (rebuilt.document === null) return resolution('transient-error', 'unavailable', rebuilt.entries)
    publish(rebuilt.document, { type: 'owner-reconciled', senderId, ownerKey })
    breadcrumb('rebuilt', { hasStartup: hasStartupObligation(rebuilt.entries) })
    return resolution('verified', 'rebuilt', rebuilt.entries)
  }

  const inspectOwnerSync = (owner: RecordingOwner) => mirror.inspect(vaultOwnerKey(owner))

  return {
    inspectOwnerSync,
    reportIndexIssue,
    /** The listener gets another window's message, or nothing for a change made by this page. */
    subscribe: listeners.add,

    hasKnownCustody(owner: RecordingOwner): boolean {
      const seen = inspectOwnerSync(owner)
      const entries = seen.kind === 'degraded' ? seen.cachedEntries : 'entries' in seen ? seen.entries : null
      return Object.keys(entries ?? {}).length > 0
    },

    async resolveOwnerObligations(owner: RecordingOwner): Promise<OwnerObligationsResolution> {
      const seen = inspectOwnerSync(owner)
      if (seen.kind === 'verified') return resolution('verified', 'mirror', seen.entries)
      if (backend === null) return resolution('opfs-unavailable', 'unavailable', {})
      const key = `${mirror.version()}:${vaultOwnerKey(owner)}`
      const running =
        resolving.get(key) ?? resolveFromBackend(backend, vaultOwnerKey(owner)).finally(() => resolving.delete(key))
      resolving.set(key, running)
      return running
    },

    syncAfterVaultCommit({ owner, recordingId, document, entry, noteId, semanticChange }: VaultCommit): void {
      const ownerKey = vaultOwnerKey(owner)
      if (semanticChange) {
        const flags = { overlay: entry?.overlay ?? false, startup: entry?.startup ?? false }
        publish(document, { type: 'manifest-committed', senderId, ownerKey, recordingId, noteId, ...flags })
      } else if (document !== null) adopt(document, ownerKey)
    },

    syncAfterVaultReconcile({ owner, document }: Pick<VaultCommit, 'owner' | 'document'>): void {
      publish(document, { type: 'owner-reconciled', senderId, ownerKey: vaultOwnerKey(owner) })
    },

    /** For a recording whose manifest is gone. The vault refuses it while the manifest can still be read. */
    async clearOverlayObligation(owner: RecordingOwner, recordingId: string): Promise<void> {
      const ownerKey = vaultOwnerKey(owner)
      try {
        const updated = await backend?.updateRootObligation({
          ownerKey,
          recordingId,
          phase: 'clear-overlay',
          desired: null,
        })
        if (updated?.applied) publish(updated.document, { type: 'index-updated', senderId, ownerKey })
      } catch (error) {
        reportIndexIssue('clear-overlay-failed', error)
      }
    },

    /** Tells other windows which fields of a note have edits here that are not on disk yet. */
    notifyDirtyTargets({ owner, noteId, memoIds, ...pulse }: DirtyTargetPulse): void {
      const target = { noteId: normalizeCustodyNoteId(noteId) ?? '', memoIds: toDirtyMemoIds(memoIds) }
      send({ type: 'writer-dirty', senderId, ownerKey: vaultOwnerKey(owner), ...pulse, ...target })
    },

    registerLiveWriterSource(source: LiveWriterSource): void {
      liveWriters = source
      listeners.emit()
    },

    /** The recordings that this page holds; null while it has no recording runtime. */
    getLiveWriterSource: () => liveWriters,
  }
}

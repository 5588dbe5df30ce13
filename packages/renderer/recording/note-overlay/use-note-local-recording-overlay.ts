import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useMemo, useRef, useState } from 'react'
import type { Note } from '#renderer/data/notes/model/note'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { isAttachment } from '#shared/recording-domain/publication/content-difference'
import { normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import type { LiveWriter } from '../engine/custody/live-observation'
import { getRecordingObligationIndex } from '../engine/obligations/page-obligation-index'
import { getPageVault } from '../engine/page-vault'
import { recordingIdentitySource } from '../engine/recording-identity'
import type { AssetOwner } from '../markers/asset-url-cache'
import { useAssetObjectUrls } from '../markers/use-asset-object-urls'
import { mergeLocalRecordingIntoNote, summarizeNote } from './merge-into-note'
import { EMPTY_OBLIGATION_VIEW, type NoteObligationView } from './obligation-view'
import { createNoteLocalRecordingOverlay } from './overlay-controller'
import { readLocalRecordingAsset, readLocalRecordingManifest } from './read-local-recording'

interface OverlayOptions {
  readonly token: string
  readonly noteId: string
  /** Undefined while it loads. */
  readonly note: Note | undefined
  /** For a note that cannot stem from a recording. */
  readonly bypass: boolean
}

export type NoteOverlay = ReturnType<typeof useNoteLocalRecordingOverlay>

function report(error: unknown): void {
  reportRendererError(error, 'recording', { level: 'warning', scope: 'note-overlay' })
}

function createController(client: QueryClient, token: string, noteId: string) {
  const normalizedId = normalizeCustodyNoteId(noteId)
  if (normalizedId === null) return null
  return createNoteLocalRecordingOverlay({
    noteId: normalizedId,
    identities: recordingIdentitySource,
    index: getRecordingObligationIndex(),
    report,
    readManifest: (recordingId, owner) => readLocalRecordingManifest(getPageVault().vault, recordingId, owner),
    async fetchFreshNote() {
      const query = { ...noteDetailQuery(noteId, token), staleTime: 0 }
      // A read that is under way may have begun before the recording's last write.
      await client.cancelQueries({ queryKey: query.queryKey })
      const note = await client.fetchQuery(query)
      // The cache tells its screens a tick later. Until then the overlay must stay, or the old text would flash.
      await new Promise((resolve) => setTimeout(resolve))
      return summarizeNote(note)
    },
  })
}

/** Object URLs of the attachments that exist only on this machine, from the live recording or else from the disk. */
function usePreviewUrls({ observation, pendingChanges }: NoteObligationView, live: LiveWriter | null | undefined) {
  const recordingId = observation?.recordingId
  const assets = (pendingChanges?.addedAssets ?? []).filter(isAttachment)
  const latestAssets = useRef(assets)
  useEffect(() => {
    latestAssets.current = assets
  })
  const owner = useMemo((): AssetOwner | null => {
    if (live || recordingId === undefined) return live ?? null
    return {
      retainBytes: () => () => {},
      async readAsset(assetId) {
        const asset = latestAssets.current.find((candidate) => candidate.assetId === assetId)
        if (asset === undefined) throw new Error('Asset does not belong to this recording')
        return readLocalRecordingAsset(getPageVault().vault, recordingId, asset).catch((error: unknown) => {
          if (!(error instanceof DOMException)) report(error)
          throw error
        })
      },
    }
  }, [live, recordingId])
  return useAssetObjectUrls(owner, assets, {}, false)
}

/**
 * Shows the edits that a recording on this machine has not yet sent to its note, and says which fields must not be
 * edited meanwhile. `ready` is false only until the first look at the recordings has ended.
 */
export function useNoteLocalRecordingOverlay({ token, noteId, note, bypass }: OverlayOptions) {
  const client = useQueryClient()
  const controller = useMemo(
    () => (bypass ? null : createController(client, token, noteId)),
    [client, token, noteId, bypass],
  )
  useEffect(() => controller?.start(), [controller])
  useEffect(() => note && controller?.setNote(summarizeNote(note)), [controller, note])

  const view = useStoreSelector(controller, (snapshot) => snapshot?.view ?? EMPTY_OBLIGATION_VIEW)
  const previewUrls = usePreviewUrls(
    view,
    useStoreSelector(controller, (snapshot) => snapshot?.live),
  )
  const { observation, pendingChanges, locks, status } = view
  const [decided, setDecided] = useState<typeof controller>(null)
  const isDecided = view.ready || status.kind === 'discovery-failed'
  if (isDecided && decided !== controller) setDecided(controller)

  const merged = useMemo(
    () =>
      note && observation && pendingChanges
        ? mergeLocalRecordingIntoNote(note, observation, pendingChanges, previewUrls)
        : note,
    [note, observation, pendingChanges, previewUrls],
  )
  return { note: merged, ready: isDecided || decided === controller, locks, status, retry: () => controller?.retry() }
}

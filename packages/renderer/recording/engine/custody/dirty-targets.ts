import { toDirtyMemoIds } from '#shared/recording-domain/custody/custody-messages'
import { normalizeCloudId } from '#shared/recording-domain/ids'
import { diffRecordingContent } from '#shared/recording-domain/publication/content-difference'
import type { RecordingContent, RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'

export interface PulsedTargets {
  readonly titleDirty: boolean
  readonly memoIds: readonly string[]
  /** The revision on disk that the edits start from. */
  readonly baseRevision?: number
}

/** The fields of a note that this window has edited and other windows cannot read from the disk yet. */
export interface DirtyTargetPulse extends PulsedTargets {
  readonly owner: RecordingOwner
  readonly recordingId: string
  readonly noteId: string
}

export interface DirtyTargetInput {
  readonly record: RecordingManifestV1
  readonly accepted: RecordingManifestV1
  readonly pendingMemoIds: readonly string[]
  readonly previousPulsed: PulsedTargets
}

export const NOTHING_DIRTY: PulsedTargets = { titleDirty: false, memoIds: [] }

/** Whether the title changed, and which memos were added or changed. */
function diffContent(from: RecordingContent, to: RecordingContent) {
  const { title, memos } = diffRecordingContent(from, to)
  return { title: title !== undefined, memoIds: memos.map(({ memo }) => normalizeCloudId(memo.memoId)) }
}

function findDirtyTargets({ record, accepted, pendingMemoIds }: DirtyTargetInput): PulsedTargets {
  const { content: durable, publication } = record
  const baseline = publication?.confirmedContent ?? record.sealedContent
  const onDisk = baseline
    ? [durable, publication?.submittedContent ?? baseline].map((to) => diffContent(baseline, to))
    : []
  const edits = [diffContent(baseline ?? durable, accepted.content), diffContent(durable, accepted.content)]
  const editedIds = [...pendingMemoIds.map(normalizeCloudId), ...edits.flatMap(({ memoIds }) => memoIds)]
  return {
    titleDirty: edits.some(({ title }) => title) && !onDisk.some(({ title }) => title),
    memoIds: toDirtyMemoIds(editedIds.filter((id) => !onDisk.some(({ memoIds }) => memoIds.includes(id)))),
    baseRevision: durable.revision,
  }
}

/** A pulse is due when something new became dirty, or when what is dirty now starts from a later revision. */
export function computeDirtyTargetPulse(input: DirtyTargetInput): {
  nextPulsed: PulsedTargets
  pulse: DirtyTargetPulse | null
} {
  const { record, accepted, previousPulsed: previous } = input
  const noteId = normalizeCustodyNoteId(
    accepted.publication?.receipt.noteId ?? accepted.target?.noteId ?? accepted.cloud?.noteId,
  )
  // A recording that was never stopped has no note to protect.
  const isStopped = accepted.sealedContent !== null || accepted.sealedAt !== null
  const dirty = isStopped && !accepted.abandon && !record.abandon ? findDirtyTargets(input) : NOTHING_DIRTY
  if (noteId === null || (!dirty.titleDirty && dirty.memoIds.length === 0))
    return { nextPulsed: NOTHING_DIRTY, pulse: null }

  const isNews =
    (dirty.titleDirty && !previous.titleDirty) ||
    dirty.memoIds.some((id) => !previous.memoIds.includes(id)) ||
    record.content.revision > (previous.baseRevision ?? -1)
  const { owner, recordingId } = accepted
  return { nextPulsed: dirty, pulse: isNews ? { ...dirty, owner, recordingId, noteId } : null }
}

import { z } from 'zod'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { fnv1a32 } from '#shared/recording-domain/storage/meta-keys'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { type RecordingOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import type { FaultOrigin } from './fault-origin'
import { getRecordingFaultReporter, type RecordingFaultReporter } from './fault-reporter'

const CLAIMS_KEY = 'tessaloom.recording.reported-warnings'
const MAX_CLAIMS = 128

const UNREADABLE = {
  level: 'warning',
  scope: 'local:unreadable-directory',
  fingerprint: ['storage', 'unreadable-directory'],
} as const

const claimedOnPage = new Set<string>()

const claimOnPage = (key: string) => !claimedOnPage.has(key) && claimedOnPage.add(key).has(key)

/** A damaged directory is found again at every start; one warning is enough. */
function claimAcrossStarts(key: string): boolean {
  const claims = parseJsonAs(z.array(z.string()), readLocalPreference(CLAIMS_KEY) ?? '') ?? []
  const claim = fnv1a32(key)
  if (!claimOnPage(key) || claims.includes(claim)) return false
  writeLocalPreference(CLAIMS_KEY, JSON.stringify([...claims, claim].slice(-MAX_CLAIMS)))
  return true
}

export function reportUnreadableDirectories(
  reporter: RecordingFaultReporter,
  owner: RecordingOwner,
  directories: readonly string[],
  { reasons = {} }: { readonly reasons?: Readonly<Record<string, string>> } = {},
): void {
  for (const recordingId of directories) {
    const unreadableReason = reasons[recordingId] ?? 'unknown'
    if (!claimAcrossStarts(`${vaultOwnerKey(owner)}:${recordingId}:${unreadableReason}`)) continue
    const origin = reporter.captureOrigin({ recordingId, unreadableReason }, owner, () => false)
    const message = `Unreadable local recording directory encountered during discovery (${unreadableReason})`
    reporter.report(new Error(message), { ...UNREADABLE, origin })
  }
}

export function reportReconstructedManifests(
  reporter: RecordingFaultReporter,
  owner: RecordingOwner,
  directories: readonly string[],
): void {
  for (const recordingId of directories) {
    if (!claimAcrossStarts(`${vaultOwnerKey(owner)}:${recordingId}`)) continue
    reporter.report(new Error('Corrupted local recording manifest reconstructed from PCM 4KB header'), {
      level: 'warning',
      scope: 'local:manifest-reconstructed',
      fingerprint: ['storage', 'manifest-reconstructed'],
      origin: reporter.captureOrigin({ recordingId }, owner, () => false),
    })
  }
}

/** For the recovery scan, which also runs in windows that have no recording runtime. */
export function reportUnreadableDirectoriesOnScan(owner: RecordingOwner, directories: readonly string[]): void {
  const reporter = getRecordingFaultReporter()
  if (reporter !== null) {
    reportUnreadableDirectories(reporter, owner, directories)
    return
  }
  for (const directory of directories) {
    if (!claimAcrossStarts(`${vaultOwnerKey(owner)}:${directory}:unknown`)) continue
    const error = new Error('Unreadable local recording directory encountered during recovery scan')
    reportRendererError(error, 'recording', UNREADABLE)
  }
}

export interface CaptionRotation {
  readonly reason: string
  readonly origin: FaultOrigin
  readonly previousGeneration: number
  readonly startSample: number
}

export function reportCaptionCheckpointRotation(
  reporter: RecordingFaultReporter,
  { owner, recordingId }: { readonly owner: RecordingOwner; readonly recordingId: string },
  { reason, origin, previousGeneration, startSample }: CaptionRotation,
): void {
  if (!claimOnPage(`${vaultOwnerKey(owner)}:${recordingId}:${reason}`)) return
  reporter.report(new Error(`Caption checkpoint rotated after ${reason}`), {
    level: 'warning',
    scope: 'host:captions-rotation',
    fingerprint: ['protocol', 'captions-checkpoint-mismatch'],
    origin,
    context: { previousGeneration, startSample },
  })
}

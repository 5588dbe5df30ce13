import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'

type MaybeOwner = RecordingOwner | null | undefined

/** False when either owner is missing. */
export function sameRecordingOwner(a: MaybeOwner, b: MaybeOwner): boolean {
  return !!a && !!b && a.account === b.account && a.environment === b.environment
}

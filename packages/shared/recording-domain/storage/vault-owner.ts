import { z } from 'zod'
import { readEnvironment } from './meta-keys'
import { parseJsonAs } from './parse-json'

/** One account on one backend environment. */
export interface RecordingOwner {
  readonly account: string
  readonly environment: string
}

const STABLE_ACCOUNT_PREFIX = 'uid-'

export const recordingOwnerSchema = z.object({
  account: z.string().min(1),
  environment: z.string().min(1).transform(readEnvironment),
})

const ownedRecordSchema = z.object({
  formatVersion: z.literal(1),
  recordingId: z.string(),
  owner: recordingOwnerSchema,
})

export function isValidVaultOwner(owner: RecordingOwner): boolean {
  return owner.account !== '' && owner.environment !== ''
}

/** Only an owner named by its account id may be bound to a credential or start a recording. */
export function isStableUidOwner({ account, environment }: RecordingOwner): boolean {
  return account.startsWith(STABLE_ACCOUNT_PREFIX) && account !== STABLE_ACCOUNT_PREFIX && environment !== ''
}

export function sameVaultOwner(a: RecordingOwner, b: RecordingOwner): boolean {
  return a.account === b.account && a.environment === b.environment
}

export function vaultOwnerKey({ account, environment }: RecordingOwner): string {
  return `${environment}:${account}`
}

/** Reads the file that remembers which account a credential belongs to. */
export function parseOwnerBindingJson(text: string, expectedEnvironment: string): RecordingOwner | null {
  const owner = parseJsonAs(recordingOwnerSchema, text)
  return owner !== null && owner.environment === expectedEnvironment && isStableUidOwner(owner) ? owner : null
}

/** The owner named by a manifest or a backup record, even if the rest of the record is damaged. */
export function extractRecordingOwnerFromJson(text: string, expectedRecordingId: string): RecordingOwner | null {
  const record = parseJsonAs(ownedRecordSchema, text)
  return record?.recordingId === expectedRecordingId ? record.owner : null
}

// The layouts of the file of remembered rings. Version 3 is written; versions 1 and 2 are still read.
import { z } from 'zod'
import { lenient, lenientFlag, lenientList } from '#shared/backend-api/lenient'
import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'
import {
  EMPTY_USER_STATE,
  normalizeStoredUserState,
  type StoredRememberedRing,
  type StoredRingUserState,
} from './remembered-rings'

/**
 * A parsed file yields either the buckets of its users or `ownerless`, never both.
 */
export interface StoreDocument {
  readonly users: Map<string, StoredRingUserState>
  /** The rings of a layout without users. The first user who asks adopts them. */
  readonly ownerless?: StoredRingUserState
  /**
   * Makes a mere load write the file back in the current layout.
   */
  readonly needsMigration?: boolean
}

/**
 * The first is text that is not JSON, the second is JSON in no known layout, such as version 4.
 * Being strings, they can be told from a document by `typeof`.
 */
export type StoreDamage = 'invalid_json' | 'schema_invalid'

const text = z.string().trim().min(1)

/**
 * An entry with neither a ring id nor a Bluetooth id is refused, even if it has an address. One
 * with `lastBluetoothId` "bt" and `pendingWipe` true gets "bt" as both ids and `pendingErase`
 * true; normalization later puts a valid address in place of the ring id.
 */
const ringSchema = z
  .object({
    ringId: lenient(text),
    lastBluetoothId: lenient(text),
    macAddress: lenient(text),
    bluetoothId: text.nullish(),
    name: text.nullish(),
    pendingErase: lenientFlag,
    pendingWipe: lenientFlag,
    manuallyDisconnected: lenientFlag,
  })
  .transform(
    (entry): StoredRememberedRing => ({
      ringId: entry.ringId ?? entry.lastBluetoothId ?? '',
      bluetoothId: entry.bluetoothId ?? entry.lastBluetoothId ?? null,
      macAddress: entry.macAddress ?? null,
      name: entry.name ?? null,
      pendingErase: entry.pendingErase === true || entry.pendingWipe === true,
      manuallyDisconnected: entry.manuallyDisconnected === true,
    }),
  )
  .refine(({ ringId }) => ringId !== '')

/**
 * The address comes first because normalization makes it the ring's id. With "bt" as the primary
 * id, no ring would match and the primary would be lost.
 */
const asOnlyRing = (ring: StoredRememberedRing): StoredRingUserState => ({
  rings: [ring],
  primaryRingId: ring.macAddress ?? ring.ringId,
})

/**
 * `rings` has to be an array, so a bucket of another shape fails here and the union tries its next
 * member.
 */
const ringListSchema = z
  .object({ rings: z.custom(Array.isArray).pipe(lenientList(ringSchema)), primaryRingId: lenient(text) })
  .transform(({ rings = [], primaryRingId = null }): StoredRingUserState => ({ rings, primaryRingId }))

/**
 * The first shape that fits is taken. A bucket that fits none becomes empty instead of failing the
 * file, so the other users keep their rings.
 */
const bucketSchema = z
  .union([
    ringListSchema,
    z.object({ ring: ringSchema }).transform(({ ring }) => asOnlyRing(ring)),
    ringSchema.transform(asOnlyRing),
  ])
  .catch(EMPTY_USER_STATE)
  .transform(normalizeStoredUserState)

// Not `z.record`, which would drop a user whose id is "__proto__".
const usersSchema = z.custom<object>(isJsonObject)
const headSchema = z.object({ version: z.literal([1, 2, 3]).default(1), users: lenient(usersSchema) })

export function parseStoreDocument(fileText: string): StoreDocument | StoreDamage {
  const json = parseJson(fileText)
  if (json === undefined) return 'invalid_json'
  const head = headSchema.safeParse(json).data
  if (head === undefined) return 'schema_invalid'
  // Version 1 is read as a single ring at the top level, even if it has a `users` field.
  if (head.version > 1 && head.users !== undefined) {
    const buckets = Object.entries(head.users).filter(([userId]) => userId.trim() !== '')
    const users = new Map(buckets.map(([userId, bucket]) => [userId, bucketSchema.parse(bucket)]))
    return { users, needsMigration: head.version === 2 }
  }
  // Version 3 without usable `users` counts as damaged, not as empty, so the store sets the file
  // aside before writing.
  const schema = { 1: ringSchema.transform(asOnlyRing), 2: ringListSchema, 3: z.never() }[head.version]
  const ownerless = schema.safeParse(json).data
  if (ownerless === undefined) return 'schema_invalid'
  return { users: new Map(), ownerless: normalizeStoredUserState(ownerless), needsMigration: true }
}

/** `pendingWipe` is the name that older versions of the application read. */
function serializeRing({ pendingErase, manuallyDisconnected, ...ring }: StoredRememberedRing) {
  // A flag is written only when it is true, and `ringSchema` reads a missing one as false.
  return {
    ...ring,
    ...(pendingErase && { pendingErase, pendingWipe: true }),
    ...(manuallyDisconnected && { manuallyDisconnected }),
  }
}

export function serializeStoreDocument(users: StoreDocument['users']): string {
  const buckets = [...users].map(([userId, { rings, primaryRingId }]) => [
    userId,
    { rings: rings.map(serializeRing), primaryRingId },
  ])
  // `Object.fromEntries` defines own properties, so the id "__proto__" is written like any other.
  // Assigning it on a plain object would set the prototype instead.
  return JSON.stringify({ version: 3, users: Object.fromEntries(buckets) })
}

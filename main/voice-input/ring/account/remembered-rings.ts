/*
 * Keeps one user's list of rings in a canonical form, so that ids can be compared as plain
 * strings. Adding merges an entry into the ring with a matching identity or appends it, and
 * removing filters by id. Both return new objects and leave their input unchanged. Their results
 * can break the rules of the list, so they have to pass through `normalizeStoredUserState` before
 * they are stored.
 */
import { hasMatchingRingIdentity, normalizeRingMacAddress } from '#shared/ring-domain/ring-identity'

export interface StoredRememberedRing {
  readonly ringId: string
  readonly bluetoothId: string | null
  readonly macAddress: string | null
  readonly name: string | null
  /** The ring's file system still has to be wiped. */
  readonly pendingErase: boolean
  readonly manuallyDisconnected: boolean
}

export interface StoredRingUserState {
  readonly rings: readonly StoredRememberedRing[]
  readonly primaryRingId: string | null
}

/** What it leaves out, or gives as null, stays as it is remembered. */
export interface RememberedRingEntry extends Partial<StoredRememberedRing> {
  readonly ringId: string
  /** An id under which the ring may have been remembered before. */
  readonly legacyRingId?: string | null
}

/**
 * One object shared by everyone without stored rings, so it must not be changed in place.
 */
export const EMPTY_USER_STATE: StoredRingUserState = { rings: [], primaryRingId: null }

const toCanonicalId = (id: string) => normalizeRingMacAddress(id) ?? id.trim()

function normalizeRing(ring: RememberedRingEntry): StoredRememberedRing {
  // An address that was given only as the ring's id counts too.
  const macAddress = normalizeRingMacAddress(ring.macAddress) ?? normalizeRingMacAddress(ring.ringId)
  return {
    ringId: macAddress ?? ring.ringId.trim(),
    bluetoothId: ring.bluetoothId?.trim() || null,
    macAddress,
    name: ring.name?.trim() || null,
    pendingErase: ring.pendingErase === true,
    manuallyDisconnected: ring.manuallyDisconnected === true,
  }
}

/** Each ring appears once, under its MAC address if it has one, and the primary ring is one of them. */
export function normalizeStoredUserState(state: StoredRingUserState): StoredRingUserState {
  const rings = state.rings
    .map(normalizeRing)
    .filter(({ ringId }, index, all) => ringId !== '' && all.findIndex((ring) => ring.ringId === ringId) === index)
  // Null becomes an empty id, which matches no ring because blank ids were dropped above, so it
  // ends as null again.
  const primaryRingId = toCanonicalId(state.primaryRingId ?? '')
  return { rings, primaryRingId: rings.some(({ ringId }) => ringId === primaryRingId) ? primaryRingId : null }
}

export function upsertRememberedRingInPlace(
  state: StoredRingUserState,
  entry: RememberedRingEntry,
): StoredRingUserState {
  const given = normalizeRing(entry)
  const identity = { ...given, id: given.ringId, legacyId: entry.legacyRingId }
  const match = state.rings.find((ring) => hasMatchingRingIdentity({ ...ring, id: ring.ringId }, identity))
  if (match === undefined) return { ...state, rings: [...state.rings, given] }

  // The flags come from `entry`, since `given` has already turned a missing flag into false and
  // would cancel a pending erase. Normalizing again lets a remembered address win: an entry with
  // the id "bt" and no address, merged into a ring that has one, ends up under that address.
  const merged = normalizeRing({
    ringId: given.ringId,
    bluetoothId: given.bluetoothId ?? match.bluetoothId,
    macAddress: given.macAddress ?? match.macAddress,
    name: given.name ?? match.name,
    pendingErase: entry.pendingErase ?? match.pendingErase,
    manuallyDisconnected: entry.manuallyDisconnected ?? match.manuallyDisconnected,
  })
  // The merged ring keeps its place in the list. Its id may have changed, and the primary id must
  // follow or normalization would clear it.
  return {
    rings: state.rings.map((ring) => (ring === match ? merged : ring)),
    primaryRingId: state.primaryRingId === match.ringId ? merged.ringId : state.primaryRingId,
  }
}

export function removeRememberedRingFromState(state: StoredRingUserState, ringId: string): StoredRingUserState {
  // `primaryRingId` may still name the removed ring until the state is normalized. Only `ringId`
  // is compared, so a Bluetooth id does not find a ring kept under its address.
  return { ...state, rings: state.rings.filter((ring) => ring.ringId !== toCanonicalId(ringId)) }
}

// Reads whom a ring is bound to. The backend has spelt these fields in several ways.
import { z } from 'zod'
import { DEVICE_TYPE_RING } from '#shared/backend-api/devices'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import { normalizeRingMacAddress } from '#shared/ring-domain/ring-identity'

/** The backend may give only the end of a user's id. */
const WEB_PROFILE_UID_SUFFIX_LENGTH = 12

export interface RingBindingOwner {
  readonly uid: string | null
  readonly loginType: string | null
  readonly displayName: string | null
}

export interface RingBindingStatus {
  readonly bound: boolean
  readonly owner: RingBindingOwner | null
}

export type RingBindingOwnership =
  | { readonly kind: 'unbound' | 'bound_to_self' }
  | {
      readonly kind: 'bound_to_other'
      /** False when the ring is bound but the backend does not say to which user. */
      readonly isOwnerKnown: boolean
      readonly ownerDisplayName: string | null
      readonly ownerLoginType: string | null
    }

type Fields = Readonly<Record<string, unknown>>

const deviceType = z.string().trim().pipe(z.literal(DEVICE_TYPE_RING)).nullish()
const serial = z.string().trim().min(1).nullish()
const deviceSchema = z.looseObject({ deviceType, device_type: deviceType, sn: serial, mac: serial, macAddress: serial })
const statusSchema = deviceSchema.extend({ owner: z.looseObject({}).nullish(), binding: z.looseObject({}).nullish() })

/** Each value's names inside `owner` or `binding`, and at the top level. The first one present counts. */
const OWNER_ALIASES = {
  uid: { inner: ['uid', 'owner_uid', 'userUid', 'user_id'], top: ['owner_uid', 'userUid', 'uid'] },
  loginType: { inner: ['loginType', 'login_type'], top: ['ownerLoginType', 'loginType', 'login_type'] },
  displayName: {
    inner: ['displayName', 'display_name', 'nickname'],
    top: ['ownerDisplayName', 'displayName', 'display_name'],
  },
}

function namesThisRing({ sn, macAddress, mac }: z.output<typeof deviceSchema>, requestedMac: string): boolean {
  return normalizeRingMacAddress(sn ?? macAddress ?? mac ?? requestedMac) === requestedMac
}

function readText(fields: Fields | null | undefined, names: readonly string[]): string | undefined {
  const values = names.map((name) => fields?.[name])
  return values.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean)
}

export function isRecognisedBindData(data: unknown, requestedMac: string): boolean {
  const device = deviceSchema.safeParse(data ?? {}).data
  return device !== undefined && namesThisRing(device, requestedMac)
}

/** Returns null for data that is malformed, says nothing, or is about another ring. */
export function parseBindingStatus(data: unknown, requestedMac: string): RingBindingStatus | null {
  const status = statusSchema.safeParse(data).data
  if (status === undefined || !namesThisRing(status, requestedMac)) return null
  const read = ({ inner, top }: { inner: string[]; top: string[] }) =>
    readText(status.owner, inner) ?? readText(status.binding, inner) ?? readText(status, top) ?? null
  const owner = {
    uid: read(OWNER_ALIASES.uid),
    loginType: read(OWNER_ALIASES.loginType),
    displayName: read(OWNER_ALIASES.displayName),
  }
  const hasOwner = Object.values(owner).some(Boolean)
  const flag = [status.bound, status.is_bound, status.isBound].find((value) => typeof value === 'boolean')
  if (flag === undefined && !hasOwner && status.owner !== null && status.binding !== null) return null
  const bound = flag ?? hasOwner
  return { bound, owner: bound && hasOwner ? owner : null }
}

function normalizeComparableRingUserId(userId: string | null | undefined): string | null {
  return userId?.trim().slice(-WEB_PROFILE_UID_SUFFIX_LENGTH).toUpperCase() || null
}

export function resolveRingBindingOwnership({ bound, owner }: RingBindingStatus, userId: string): RingBindingOwnership {
  if (!bound) return { kind: 'unbound' }
  const ownerId = normalizeComparableRingUserId(owner?.uid)
  if (ownerId !== null && ownerId === normalizeComparableRingUserId(userId)) return { kind: 'bound_to_self' }
  const scrub = (text: string | null | undefined) => scrubString(text ?? '').trim() || null
  return {
    kind: 'bound_to_other',
    isOwnerKnown: ownerId !== null,
    ownerDisplayName: scrub(owner?.displayName),
    ownerLoginType: scrub(owner?.loginType),
  }
}

import { z } from 'zod'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { accountStorageKey, readAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { DEFAULT_EVENT_COLOR, EVENT_COLORS, type EventColor } from '../model/calendar-event'

// The backend stores no color, so the colors of own events are kept on this device.

const KEY_PREFIX = 'tessaloom.calendar.colors:'
const LEGACY_KEY = 'tessaloom.calendar.colors'

export type EventColors = Readonly<Record<string, EventColor>>

const documentSchema = z.object({ colors: z.record(z.string(), z.enum(EVENT_COLORS).catch(DEFAULT_EVENT_COLOR)) })

/** Changes whenever this or another window stores a color. */
export const colorRevision = createExternalStore(0)
const announceChange = () => colorRevision.set(colorRevision.get() + 1)

globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key?.startsWith(KEY_PREFIX)) announceChange()
})

function parseColors(text: string | null): EventColors {
  return parseJsonAs(documentSchema, text ?? '')?.colors ?? {}
}

function writeColors(colors: EventColors, token: string): boolean {
  return writeLocalPreference(accountStorageKey(KEY_PREFIX, token), JSON.stringify({ version: 1, colors }))
}

/** Colors that were stored under the token, before its account was known, are merged into the account's. */
export function readCalendarColors(token: string): EventColors {
  const stored = parseColors(readAccountScopedStorage(KEY_PREFIX, LEGACY_KEY, token))
  const digest = accessTokenDigest(token)
  const tokenKeys = [KEY_PREFIX + digest, `${KEY_PREFIX}token-${digest}`].filter(
    (key) => key !== accountStorageKey(KEY_PREFIX, token) && readLocalPreference(key) !== null,
  )
  if (tokenKeys.length === 0) return stored
  const merged: EventColors = Object.assign(
    {},
    stored,
    ...tokenKeys.map((key) => parseColors(readLocalPreference(key))),
  )
  if (writeColors(merged, token)) for (const key of tokenKeys) writeLocalPreference(key, null)
  return merged
}

/** Undefined removes the event's color. */
export function setCalendarColor(eventId: string, color: EventColor | undefined, token: string): void {
  const { [eventId]: current, ...others } = readCalendarColors(token)
  if (current === color) return
  writeColors(color === undefined ? others : { ...others, [eventId]: color }, token)
  announceChange()
}

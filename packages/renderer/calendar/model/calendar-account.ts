/*
 * Turns loosely typed account records and the configured provider list into strict models. Both
 * paths check the provider name with the same schema and skip what it rejects, so a bad record
 * costs only itself. Accounts come from the server one by one, while the provider list starts from
 * built-in defaults that configuration entries replace.
 */
import { z } from 'zod'
import { readJsonList } from '#renderer/data/notes/model/stored-json'
import { readCalendarConnection } from '#renderer/oauth/calendar-connection'
import { serverCalendarAccountSchema } from '#shared/backend-api/external-calendars'
import { lenientFlag, lenientNumber, lenientText } from '#shared/backend-api/lenient'
import { EXTERNAL_PROVIDERS, type ExternalProvider, PROVIDER_NAMES } from './calendar-event'
import { normalizeColorHex } from './map-server-event'

/**
 * Trims and lower-cases before the check, so ` Google ` is accepted as `google`.
 */
const provider = z.string().trim().toLowerCase().pipe(z.enum(EXTERNAL_PROVIDERS))

type ServerAccount = z.output<typeof serverCalendarAccountSchema>

export type ExternalCalendar = NonNullable<ServerAccount['calendars']>[number]

/** A linked account of an external calendar provider. */
export interface CalendarAccount {
  readonly provider: ExternalProvider
  readonly status: string
  readonly connected: boolean
  readonly needsReconnect: boolean
  readonly showEnabled: boolean
  readonly calendarsError?: boolean
  readonly externalEmail: string | null
  readonly calendars: readonly ExternalCalendar[]
  readonly selectedCalendarIds: readonly string[]
  readonly reusableConnector?: Readonly<Record<string, unknown>>
}

/** Returns null for an unknown provider. */
export function mapCalendarAccount(record: unknown): CalendarAccount | null {
  const account = serverCalendarAccountSchema.safeParse(record).data
  const source = provider.safeParse(account?.provider).data
  if (account === undefined || source === undefined) return null
  const { showEnabled = true, selectedCalendarIds, calendarsError, reusableConnector } = account
  const calendars = (account.calendars ?? []).map((calendar) => ({
    ...calendar,
    backgroundColor: normalizeColorHex(calendar.backgroundColor),
  }))
  // The account's list of ids decides when there is one, and an empty list selects nothing.
  // Without a list each calendar's own flag counts, and a missing flag means selected. With
  // `showEnabled` false nothing is selected.
  const isSelected = ({ calendarId, selected }: ExternalCalendar) =>
    showEnabled && (selectedCalendarIds?.includes(calendarId) ?? selected !== false)
  // The connection fields come first, so the keys below win over them. Selected ids are taken from
  // the calendars themselves, which drops ids that match no listed calendar.
  return {
    ...readCalendarConnection(account),
    provider: source,
    showEnabled,
    externalEmail: account.externalEmail || account.externalAccount || null,
    calendars,
    selectedCalendarIds: calendars.filter(isSelected).map(({ calendarId }) => calendarId),
    ...(calendarsError !== undefined && { calendarsError: Boolean(calendarsError) }),
    ...(reusableConnector && { reusableConnector }),
  }
}

/**
 * Only an explicit false in either flag forbids writing; a calendar with neither flag is writable.
 */
export function isCalendarWritable({ canWrite, writable }: ExternalCalendar): boolean {
  return canWrite !== false && writable !== false
}

export interface ExternalProviderEntry {
  readonly source: ExternalProvider
  readonly name: string
  readonly enabled: boolean
  readonly sort: number
}

const providerEntrySchema = z.object({
  source: lenientText,
  provider: lenientText,
  name: lenientText,
  enabled: lenientFlag,
  status: z.unknown().optional(),
  sort: lenientNumber,
})

/** The providers that can be linked, from the JSON text of the application's configuration. */
export function parseExternalProviderList(json: string | undefined): ExternalProviderEntry[] {
  // Providers that the configuration does not mention stay enabled, in their built-in order
  // starting at 1.
  const entries = new Map<ExternalProvider, ExternalProviderEntry>(
    EXTERNAL_PROVIDERS.map((source, index) => [
      source,
      { source, name: PROVIDER_NAMES[source], enabled: true, sort: index + 1 },
    ]),
  )
  for (const [index, item] of (readJsonList(json) ?? []).entries()) {
    const entry = providerEntrySchema.safeParse(item).data
    const source = provider.safeParse(entry?.source ?? entry?.provider).data
    if (entry === undefined || source === undefined) continue
    // One positive sign is enough, so `status: 1` enables an entry even beside `enabled: false`. A
    // listed entry with no sign is disabled, unlike an unlisted provider.
    const enabled = entry.enabled === true || entry.status === 1 || entry.status === true
    // Replaces the default under the same key, and a later duplicate replaces an earlier one.
    // Without `sort` the position in the JSON list counts, including skipped items: the third item
    // gets 3.
    entries.set(source, { source, name: entry.name || PROVIDER_NAMES[source], enabled, sort: entry.sort ?? index + 1 })
  }
  return [...entries.values()].sort((a, b) => a.sort - b.sort)
}

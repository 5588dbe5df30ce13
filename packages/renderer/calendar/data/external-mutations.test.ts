import { QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { allDay, event, MONDAY, timed } from '../events.fixture'
import { mapCalendarAccount } from '../model/calendar-account'
import type { ExternalSyncTracker } from '../sync/external-sync-tracker'
import { EMPTY_SNAPSHOT } from '../sync/sync-snapshot'
import { accountListQuery } from './account-queries'
import type { ExternalCommand } from './external-commands'
import { createExternalMutations } from './external-mutations'

const token = 'token'
const sending = { key: 'operation' }
const google = { source: 'google', calendarId: 'work' } as const

function setUp() {
  const client = new QueryClient()
  const account = mapCalendarAccount({ provider: 'google', status: 'CONNECTED', calendars: [{ calendarId: 'work' }] })
  client.setQueryData(accountListQuery(token).queryKey, account ? [account] : [])
  const sent: ExternalCommand[] = []
  const tracker = {
    snapshot: createExternalStore(EMPTY_SNAPSHOT),
    stage() {},
    async execute(command: ExternalCommand) {
      sent.push(command)
      return { phase: 'synced' }
    },
  } as unknown as ExternalSyncTracker
  const bodies = () => sent.map(({ request }) => request)
  return { bodies, mutations: createExternalMutations({ client, token, tracker }) }
}

test('only what has changed is sent, and a cleared field clears the provider’s', async () => {
  const { bodies, mutations } = setUp()
  const fields = { ...google, remark: 'Bring a lamp', location: 'Quay', reminderMinutes: 10, seriesEventId: 'series' }
  const cached = event('walk', timed(MONDAY, 19, 20), fields)
  await mutations.update(cached, { title: 'Night walk', omitTimeFields: true, editScope: 'single' }, 'google', sending)
  await mutations.update(cached, { location: '', reminder: null, reminderMinutes: null }, 'google', sending)
  const target = { provider: 'google', calendarId: 'work', eventId: 'walk', operationId: 'operation' }
  expect(bodies()).toEqual([
    { ...target, title: 'Night walk', remark: 'Bring a lamp', editScope: 'single' },
    { ...target, title: 'walk', remark: 'Bring a lamp', location: '', reminderMinutes: -1 },
  ])
})

test('a calendar that cannot be written is refused before anything is sent', async () => {
  const { bodies, mutations } = setUp()
  const foreign = event('lock', allDay(MONDAY), { source: 'google', calendarId: 'harbour' })
  await expect(mutations.remove(foreign, {}, 'google', sending)).rejects.toThrow('read-only')
  expect(bodies()).toEqual([])
})

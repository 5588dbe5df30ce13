import { expect, onTestFinished, test } from 'vitest'
import type { ServerEvent } from '#shared/backend-api/calendar'
import type { ServerOperation } from '#shared/backend-api/external-calendars'
import { startFakeCloud } from '../../fake-cloud'
import { createTestClient } from '../../test-client'

async function open() {
  const backend = await startFakeCloud({ port: 0, recogniser: null })
  onTestFinished(() => backend.close())
  const client = createTestClient(backend.url, 'ida')
  async function call<Data>(path: string, body: object): Promise<Data> {
    const { data } = (await (await client.post(`/calendar/${path}`, body)).json()) as { data: Data }
    return data
  }
  const from = { startDate: '2021-03-08', endDate: '2021-03-31' }
  return {
    control: client.control,
    upsert: (operationId: string, fields: object) =>
      call<ServerEvent>('external/upsert', { provider: 'google', calendarId: 'primary', operationId, ...fields }),
    query: (operationId: string, action = {}) =>
      call<ServerOperation>('external/operation', { provider: 'google', operationId, ...action }),
    async titles(): Promise<string[]> {
      const { events } = await call<{ events: ServerEvent[] }>('external/list', { ...from, calendarIds: ['primary'] })
      return events.map(({ title, startDate, syncStatus }) => `${startDate?.slice(8)} ${title} ${syncStatus}`)
    },
    async link(answer: string): Promise<string> {
      const { authUrl } = await call<{ authUrl: string }>('account/connect', { provider: 'outlook' })
      const callback = `${authUrl.replace('authorise', 'callback')}&answer=${answer}`
      const reply = await fetch(callback, { redirect: 'manual' })
      await fetch(callback, { redirect: 'manual' })
      return reply.headers.get('location') ?? ''
    },
    accounts: async () => {
      const { data } = (await (await client.get('/calendar/account/list')).json()) as { data: { provider: string }[] }
      return data.map(({ provider }) => provider)
    },
  }
}

const WEEKLY = {
  title: 'Choir',
  allDay: true,
  startDate: '2021-03-10',
  endDate: '2021-03-10',
  recurrenceRule: 'FREQ=WEEKLY',
}

test('a write is through after two questions; a failed one leaves the event as it was once it is given up', async () => {
  const { upsert, query, titles, control } = await open()
  const { eventId } = await upsert('a', WEEKLY)
  expect(await upsert('a', WEEKLY)).toMatchObject({ eventId, syncStatus: 'pending' })
  expect([await query('a'), await query('a')]).toMatchObject([{ syncStatus: 'pending' }, { syncStatus: 'synced' }])
  expect(await titles()).toEqual(['10 Choir synced', '17 Choir synced', '24 Choir synced', '31 Choir synced'])

  await control({ do: 'external', outcome: 'failed', partial: true, polls: 0 })
  const second = `${eventId}_20210317`
  expect(await upsert('b', { eventId: second, title: 'Trip', editScope: 'single' })).toMatchObject({
    syncPartial: true,
  })
  expect((await titles())[1]).toBe('17 Trip failed')
  expect(await upsert('c', { eventId: second, title: 'Fair', editScope: 'single' })).toMatchObject({
    syncErrorCode: 12017,
    blockingOperationId: 'b',
  })
  await query('b', { operationAction: 'cancel_after_reconcile' })
  expect((await titles())[1]).toBe('17 Choir synced')
})

test('an account is linked by one consent, and not by a refusal', async () => {
  const { link, accounts } = await open()
  expect(await link('refuse')).toBe(
    '/mcp/result?status=fail&reason=outlook_access_denied&provider=outlook&target=calendar',
  )
  expect(await accounts()).toEqual(['google'])
  expect(await link('allow')).toBe('/mcp/result?status=success&provider=outlook&target=calendar')
  expect(await accounts()).toEqual(['google', 'outlook'])
})

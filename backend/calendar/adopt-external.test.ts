import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { AccountStore } from '../account/account-store'
import { startBackend } from '../backend'
import { createStoredEvent } from './stored-event'

test('what a user wrote into a calendar that was invented for them is still there after an update', async () => {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => rmSync(dataFolder, { recursive: true }))
  async function use(read: (store: AccountStore) => void): Promise<void> {
    const stores: AccountStore[] = []
    const extension = {
      areas: [],
      syncedFields: {},
      seed() {},
      extend(services, serve) {
        stores.push(services.store)
        return { services, serve }
      },
    } satisfies Parameters<typeof startBackend>[0]['extension']
    const backend = await startBackend({ port: 0, recogniser: null, pageOrigin: '*', dataFolder, extension })
    stores.forEach(read)
    await backend.close()
  }
  const time = { allDay: true, startDate: '2021-03-08', endDate: '2021-03-08' } as const
  const event = createStoredEvent({ eventId: 'visit', time }, { title: 'Visit my aunt' })

  await use((store) => {
    store.open('ida').data.externalEvents.visit = event
  })
  await use((store) => {
    expect(store.open('ida').data).toMatchObject({ events: { visit: event }, externalEvents: {} })
  })
})

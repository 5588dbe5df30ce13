import { expect, onTestFinished, test } from 'vitest'
import { startFakeCloud } from '#fake-cloud/fake-cloud'
import { createTestClient } from '#fake-cloud/test-client'
import type { UsageRecord } from '#shared/backend-api/usage'

test('a use belongs to the time from its first moment up to the next one, and to its category', async () => {
  const backend = await startFakeCloud({ port: 0, recogniser: null })
  onTestFinished(() => backend.close())
  const client = createTestClient(backend.url, 'ida')
  const uses = [2000, 1999, 1000, 999].map((createTime) => ({
    id: `${createTime}`,
    createTime,
    feature: 'chat',
    amount: 1,
  }))
  const value = [...uses, { id: 'dictation', createTime: 1500, feature: 'dictation', amount: 1 }]
  await client.control({ do: 'state', set: { path: 'usage', value } })
  async function list(category: string, page: number) {
    const query = { bounds: { from: 1000, to: 2000 }, category, page, size: 2 }
    const { data } = (await (await client.post('/usage/detail', query)).json()) as {
      data: { records: UsageRecord[]; total: number }
    }
    return [data.total, ...data.records.map(({ id }) => id)]
  }
  expect([await list('chat', 1), await list('all', 1), await list('all', 2)]).toEqual([
    [2, '1999', '1000'],
    [3, '1999', '1000'],
    [3, 'dictation'],
  ])
})

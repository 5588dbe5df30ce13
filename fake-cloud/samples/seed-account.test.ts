import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { accountArea } from '#backend/account/area'
import { startFakeCloud } from '../fake-cloud'
import { createTestClient } from '../test-client'

test('nobody has the id here that the same address gives on one’s own server', async () => {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => rmSync(dataFolder, { recursive: true }))
  const ownId = accountArea.emptyData?.('ida').user?.uid
  async function readId(idAfterwards?: string): Promise<unknown> {
    const cloud = await startFakeCloud({ port: 0, recogniser: null, dataFolder })
    const { control } = createTestClient(cloud.url, 'ida')
    const id = await control({ do: 'state', get: 'user.uid' })
    if (idAfterwards) await control({ do: 'state', set: { path: 'user.uid', value: idAfterwards } })
    await cloud.close()
    return id
  }
  const id = await readId(ownId)
  expect(id).not.toBe(ownId)
  // As in a folder of an earlier version.
  expect(await readId()).toBe(id)
})

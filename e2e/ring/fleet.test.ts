import { readdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { chooseFromAccountMenu } from '../lib/account-menu'
import type { Backend } from '../lib/backend'
import { findCandidate, RING_TIMEOUT_MS, readFleet, ringsBecome, sendRingCommand, test } from '../lib/rings'
import { ACCOUNT, expect, type LaunchedApp } from '../lib/test'
import { clickTray } from '../windows/leaving-page'

const PATIENT = { timeout: RING_TIMEOUT_MS }
const ONLINE = { connectionState: 'online' } as const

const readBoundRings = (backend: Backend, account: string) =>
  backend.control({ do: 'state', account, get: 'boundRings' })

async function countWorkers({ configFolder }: LaunchedApp): Promise<number> {
  const read = (id: string, name: string) => readFile(`/proc/${id}/${name}`, 'utf8').catch(() => '')
  const isWorker = async (id: string) =>
    (await read(id, 'cmdline')).includes('ble-worker') && (await read(id, 'environ')).includes(configFolder)
  const ids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  return (await Promise.all(ids.map(isWorker))).filter(Boolean).length
}

test("another account's ring is taken over, returns after a restart, and is freed", async ({
  backend,
  rings,
  launchWithRings,
}) => {
  await rings.run('add one')
  const ring = await rings.show('one')
  const serialNumber = ring.macAddress
  await backend.control({ do: 'state', account: 'noor', set: { path: 'boundRings', value: [serialNumber] } })
  const first = await launchWithRings()

  const { id: candidateId } = await findCandidate(first, ring)
  await sendRingCommand(first, { type: 'connect_candidate', candidateId })
  for (const step of [1, 2] as const) {
    expect((await readFleet(first)).pairingFlow).toMatchObject({ stage: 'rebind_confirm_required', step })
    expect(await readBoundRings(backend, 'noor')).toEqual([serialNumber])
    await sendRingCommand(first, { type: 'confirm_rebind_and_connect', candidateId, confirmStep: step })
  }
  await ringsBecome(first, { ...ONLINE, batteryPercent: 80, pendingErase: false })
  expect(await readBoundRings(backend, 'noor')).toEqual([])
  expect(await readBoundRings(backend, ACCOUNT)).toEqual([serialNumber])
  expect((await rings.show('one')).counts.formatFs).toBe(1)

  const app = await first.restart()
  await ringsBecome(app, ONLINE)
  const ringId = ring.macAddress
  await sendRingCommand(app, { type: 'disconnect_ring', ringId })
  expect((await rings.show('one')).heldFor).toBeNull()
  await clickTray(app, 'Connect corvelle')
  await ringsBecome(app, ONLINE)

  expect(await sendRingCommand(app, { type: 'unbind_ring', ringId })).toMatchObject({ snapshot: { rings: [] } })
  expect(await readBoundRings(backend, ACCOUNT)).toEqual([])
  expect(await rings.show('one')).toMatchObject({ heldFor: null, counts: { formatFs: 2 } })
})

test('only intact firmware is flashed, nothing cuts a flash, and the ring switch ends the worker', async ({
  backend,
  rings,
  launchWithRings,
}) => {
  await rings.run('add one', 'set one flash-ms 0')
  const app = await launchWithRings({ remembered: ['one'] })
  await ringsBecome(app, { ...ONLINE, firmwareVersion: '1.0.0', latestFirmwareVersion: '1.2.0' })
  const ringId = (await rings.show('one')).macAddress
  const upgrade = (kind: 'cloud' | 'local_picker') =>
    sendRingCommand(app, { type: 'start_firmware_upgrade', ringId, source: { kind } })

  await backend.control({ do: 'rule', path: '<firmware>', raw: 'Not the announced package' })
  expect(await upgrade('cloud')).toEqual({ ok: false, code: 'RING_FIRMWARE_INTEGRITY_FAILED' })
  expect((await rings.show('one')).counts.update).toBeUndefined()
  await upgrade('cloud')
  await ringsBecome(app, { ...ONLINE, firmwareVersion: '1.2.0', firmwareCheckStatus: 'up_to_date' })

  const packageFile = path.join(app.configFolder, 'update.zip')
  await writeFile(packageFile, zipSync({ 'manifest.json': strToU8('{"version":"2.0.0"}') }))
  await rings.run('set one update stall')
  const localUpgrade = upgrade('local_picker')
  const picker = await app.nextCall('dialog.showOpenDialog')
  await app.control({ command: 'answer', number: picker.number, answer: { canceled: false, filePaths: [packageFile] } })
  await expect.poll(() => rings.show('one'), PATIENT).toMatchObject({ heldFor: 'update' })

  await app.control({ command: 'click', target: 'menu', item: 'tessaLoom/Quit tessaLoom' })
  const question = await app.nextCall('dialog.showMessageBox')
  expect(JSON.stringify(question.details)).toContain('A ring is being updated')
  await app.control({ command: 'answer', number: question.number, answer: { response: 0 } })
  await chooseFromAccountMenu(app.page, 'Sign out')
  await ringsBecome(app)
  await app.page.evaluate(() => window.__TESSALOOM__.labsFeatures.set('ring', false))
  expect(await countWorkers(app)).toBe(1)

  await rings.run('set one update succeed')
  await localUpgrade
  await expect.poll(() => countWorkers(app), PATIENT).toBe(0)
  const ring = await rings.show('one')
  expect([ring.settings.firmware, ring.heldFor, ring.counts.interruptedUpdate]).toEqual(['2.0.0', null, undefined])
})

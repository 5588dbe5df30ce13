import { expect, test } from 'vitest'
import { systemRingClock as clock } from '../ports'
import { createRecordedReports } from '../recorded-reports.fixture'
import { MAC, OTHER_MAC } from '../runtime-rig.fixture'
import { createRingDeviceGateway } from './device-gateway'

const FAILED = 'RING_BIND_STATUS_FAILED'
const answer = (data: unknown) => Response.json({ code: 0, data })

test.each<[string, Response, unknown, number]>([
  ['a free ring', answer({ bound: false, sn: MAC }), { bound: false }, 0],
  ['an owner', answer({ bound: true, owner: { uid: 'u1' } }), { bound: true, owner: { uid: 'u1' } }, 0],
  ['an owner in older words', answer({ bound: true, binding: { user_id: 'u1' } }), { owner: { uid: 'u1' } }, 0],
  ['a refusal', Response.json({ code: 7 }), null, 0],
  ['an expired session', new Response('', { status: 401 }), FAILED, 0],
  ['a broken backend', new Response('', { status: 500 }), FAILED, 1],
  ['no JSON', new Response('<html>'), FAILED, 1],
  ['an answer about another ring', answer({ bound: false, sn: OTHER_MAC }), FAILED, 1],
])('the binding status for %s', async (_, response, outcome, reportCount) => {
  const { reporter, faults } = createRecordedReports()
  const gateway = createRingDeviceGateway({ clock, reporter, fetch: async () => response })
  const credentials = { apiBaseUrl: 'https://api.test', authToken: 't', clientId: 'c' }
  const status = await gateway.getStatus({ credentials, macAddress: MAC }).catch((error) => error.code)
  expect([status, faults.length]).toMatchObject([outcome, reportCount])
  expect(JSON.stringify(faults)).not.toMatch(/AA:00/)
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS,
  RECORDING_VAULT_PORT_RELAY_TYPE,
} from '#shared/recording-domain/port-grant'
import { type ClaimResult, createVaultPortRelay } from './vault-port-relay'

const ORIGIN = 'tessaloom-global://app'
const grant = (grantId: string) => ({ grantId, kind: 'pcm', expectedOrigin: ORIGIN })

function setUp(confirmGrant = async (): Promise<ClaimResult> => ({ ok: true })) {
  const posted: unknown[] = []
  const page = { location: { origin: ORIGIN }, postMessage: vi.fn((...message: unknown[]) => posted.push(message)) }
  return { posted, page, relay: createVaultPortRelay({ page, confirmGrant }) }
}

const makePort = () => ({ close: vi.fn() }) as unknown as MessagePort

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test.each(['claim first', 'port first'])('the page gets its port: %s', async (order) => {
  const { relay, posted } = setUp()
  const port = makePort()
  const push = () => relay.receivePort(grant('a'), [port])
  if (order === 'port first') push()
  const claim = relay.claimPort('a')
  if (order === 'claim first') push()
  expect(await claim).toEqual({ ok: true })
  expect(posted).toEqual([[{ type: RECORDING_VAULT_PORT_RELAY_TYPE, grantId: 'a', kind: 'pcm' }, ORIGIN, [port]]])
  expect(port.close).not.toHaveBeenCalled()
})

test('expires ports and claims that are not matched in time', async () => {
  const { relay } = setUp()
  const port = makePort()
  relay.receivePort(grant('lonely'), [port])
  const claim = relay.claimPort('other')
  vi.advanceTimersByTime(RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS)
  expect(port.close).toHaveBeenCalledOnce()
  expect(await claim).toEqual({ ok: false, code: 'aborted' })
})

test('never delivers a port to a page that navigated away or that the core rejects', async () => {
  const refused = setUp(async () => ({ ok: false, code: 'not-found' }))
  const port = makePort()
  refused.relay.receivePort(grant('a'), [port])
  expect(await refused.relay.claimPort('a')).toEqual({ ok: false, code: 'not-found' })
  expect(port.close).toHaveBeenCalledOnce()

  const moved = setUp(async () => {
    moved.page.location.origin = 'https://example.com'
    return { ok: true }
  })
  moved.relay.receivePort(grant('b'), [makePort()])
  expect(await moved.relay.claimPort('b')).toEqual({ ok: false, code: 'ownership-mismatch' })
  expect(moved.posted).toEqual([])
})

test('both tables are bounded, and a newer port replaces an older one of the same grant', async () => {
  const { relay } = setUp()
  const ports = Array.from({ length: 65 }, makePort)
  ports.forEach((port, index) => {
    relay.receivePort(grant(`port-${index}`), [port])
  })
  expect(ports.filter((port) => vi.mocked(port.close).mock.calls.length > 0)).toEqual([ports[64]])

  for (let index = 0; index < 64; index += 1) void relay.claimPort(`claim-${index}`)
  expect(await relay.claimPort('one too many')).toEqual({ ok: false, code: 'invalid-key' })
  expect(await relay.claimPort('x'.repeat(129))).toEqual({ ok: false, code: 'invalid-key' })

  const { relay: second } = setUp()
  const [older, newer] = [makePort(), makePort()]
  second.receivePort(grant('a'), [older])
  second.receivePort(grant('a'), [newer])
  expect(older.close).toHaveBeenCalledOnce()
  expect(newer.close).not.toHaveBeenCalled()
})

import { mkdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { never, refuse } from './fake-sdk.fixture'
import { createPairedRig, createRuntimeRig, finish, MAC, OTHER_MAC, pass } from './runtime-rig.fixture'

const ONLINE = { connectionState: 'online' }
const SLOW_ATTEMPT_MS = 45_000
const UPGRADE = { type: 'start_firmware_upgrade', ringId: MAC, source: { kind: 'cloud' } } as const

describe('pairing', () => {
  test("rings are bound and remembered for their user alone, and the primary one's role passes on", async () => {
    const { runtime, pair, ring, otherRing, backend, getRings, signIn, run } = await createPairedRig()
    await pair(otherRing)
    await run({ type: 'select_primary_ring', ringId: OTHER_MAC })
    expect([...backend.owners.values()]).toEqual(['ida', 'ida'])

    await signIn('noor')
    expect([getRings(), ring.state, otherRing.state]).toEqual([[], 'disconnected', 'disconnected'])
    await signIn('ida')
    await pass(10_000)
    expect(runtime.getSnapshot()).toMatchObject({ rings: [ONLINE, ONLINE], primaryRingId: OTHER_MAC })

    await run({ type: 'disconnect_ring', ringId: OTHER_MAC })
    await pass(SLOW_ATTEMPT_MS)
    expect([runtime.getSnapshot().primaryRingId, otherRing.state]).toEqual([MAC, 'disconnected'])
  })

  test.each([
    ['/device/status', 'RING_BIND_STATUS_FAILED'],
    ['/device/bind', 'RING_BIND_FAILED'],
  ])('when %s fails, the ring is let go', async (refusedPath, code) => {
    const { runtime, pair, ring, backend } = await createRuntimeRig()
    backend.refusedPath = refusedPath
    expect(await pair(ring)).toEqual({ ok: false, code })
    expect(runtime.getSnapshot()).toMatchObject({ rings: [], pairingFlow: { stage: 'failed', code } })
    expect(ring.state).not.toBe('connected')
  })

  test('the wipe of a takeover that failed is made up for at the next connection', async () => {
    const { run, scanFor, ring, backend, getRings } = await createRuntimeRig()
    backend.owners.set(MAC, 'noor')
    const { formatFs } = ring.replies
    ring.replies.formatFs = refuse(new Error('No.'))
    const candidateId = await scanFor(ring)
    const confirm = (confirmStep: 1 | 2) => run({ type: 'confirm_rebind_and_connect', candidateId, confirmStep })
    await run({ type: 'connect_candidate', candidateId })
    await confirm(1)
    await confirm(2)
    expect([backend.owners.get(MAC), getRings()]).toMatchObject(['ida', [{ pendingErase: true }]])
    ring.replies.formatFs = formatFs
    ring.drop()
    await pass(SLOW_ATTEMPT_MS)
    expect(getRings()).toMatchObject([{ ...ONLINE, pendingErase: false }])
  })

  test.each(['scan', 'connect'])('sleep during its %s ends the flow', async (step) => {
    const { runtime, scanFor, ring, system } = await createRuntimeRig()
    ring.beforeConnect = never
    const result = runtime.executeRingCommand(
      step === 'scan' ? { type: 'start_scan' } : { type: 'connect_candidate', candidateId: await scanFor(ring) },
    )
    await pass(1000)
    system.emit('suspend')
    expect(await finish(result)).toEqual({ ok: false, cancelled: true })
    expect(runtime.getSnapshot()).toMatchObject({ rings: [], pairingFlow: { stage: 'idle' } })
  })

  test('"Bluetooth is off" goes when the radio is back', async () => {
    const { runtime, radio, ring } = await createPairedRig()
    radio.failure = new Error('Bluetooth is off.')
    ring.drop()
    await pass(2000)
    expect(runtime.getSnapshot()).toMatchObject({ radioBlocker: 'powered_off', primaryRingId: null })
    radio.failure = null
    await pass(5000)
    expect(runtime.getSnapshot()).toMatchObject({ radioBlocker: null, rings: [{ ...ONLINE, errorCode: null }] })
  })
})

describe('remembered rings', () => {
  test('a cancelled scan does not end the search for them', async () => {
    const { ring, signIn, run, getRings } = await createPairedRig()
    await signIn(null)
    ring.isNear = false
    await signIn('ida')
    await pass(1000)
    await run({ type: 'cancel_scan' })
    ring.isNear = true
    await pass(SLOW_ATTEMPT_MS)
    expect(getRings()).toMatchObject([ONLINE])
  })

  test('one that another account has taken is let go, and is forgotten without touching it', async () => {
    const { ring, backend, run, getRings } = await createPairedRig()
    backend.owners.set(MAC, 'noor')
    ring.drop()
    await pass(SLOW_ATTEMPT_MS)
    expect([ring.state, getRings()]).toMatchObject(['disconnected', [{ errorCode: 'RING_BOUND_TO_OTHER_ACCOUNT' }]])
    expect(await run({ type: 'unbind_ring', ringId: MAC })).toMatchObject({ snapshot: { rings: [] } })
    expect(backend.owners.get(MAC)).toBe('noor')
    expect(ring.requests).not.toContain('formatFs')
  })

  test.each(['backend', 'store'])('an unbind that the %s fails keeps the ring in the list', async (failing) => {
    const { backend, userDataDir, run, getRings } = await createPairedRig()
    const storeFile = path.join(userDataDir, 'voice-input-ring-device.json')
    if (failing === 'backend') backend.refusedPath = '/device/unbind'
    else await rm(storeFile).then(() => mkdir(storeFile))
    expect(await run({ type: 'unbind_ring', ringId: MAC })).toEqual({ ok: false, code: 'RING_UNBIND_FAILED' })
    expect(getRings()).toHaveLength(1)
  })
})

describe('a firmware update', () => {
  test.each(['sign-out', 'destroy'])('is flashed to its end in spite of a %s', async (event) => {
    const { runtime, ring, flashes, worker, sleepBlockers, signIn } = await createPairedRig()
    const result = runtime.executeRingCommand(UPGRADE)
    await pass(1000)
    const [flash] = flashes
    const onCut = vi.fn()
    flash?.promise.catch(onCut)
    const ended = event === 'destroy' ? runtime.destroy() : signIn(null)
    await pass(10_000)
    expect([runtime.isFlashing(), sleepBlockers.size]).toEqual([true, 1])
    expect([onCut.mock.calls, worker.kill.mock.calls]).toEqual([[], []])

    flash?.resolve()
    await finish(Promise.all([result, ended]))
    await pass(1000)
    expect([runtime.isFlashing(), sleepBlockers.size, ring.state]).toEqual([false, 0, 'disconnected'])
    expect(worker.kill).toHaveBeenCalledTimes(event === 'destroy' ? 1 : 0)
  })

  test('does not show a ring as online that was lost during the download', async () => {
    const { runtime, ring, backend, flashes, getRings } = await createPairedRig()
    const download = createDeferred()
    backend.beforeDownload = () => download.promise
    const result = runtime.executeRingCommand(UPGRADE)
    await pass(1000)
    ring.isNear = false
    ring.drop()
    await pass()
    download.reject(new Error('No network.'))
    expect(await finish(result)).toMatchObject({ ok: false })
    expect(getRings()).not.toMatchObject([ONLINE])
    expect(flashes).toEqual([])
    ring.isNear = true
    await pass(SLOW_ATTEMPT_MS)
    expect(getRings()).toMatchObject([ONLINE])
  })

  test('that stalls is given up, and the ring comes back', async () => {
    const { run, getRings, sleepBlockers } = await createPairedRig()
    const code = 'RING_FIRMWARE_WATCHDOG_TIMEOUT'
    expect(await run(UPGRADE)).toEqual({ ok: false, code })
    expect([getRings(), sleepBlockers.size]).toMatchObject([[{ ...ONLINE, dfuState: { status: 'failed', code } }], 0])
  })
})

test('destroy releases the rings and leaves no timer or listener', async () => {
  const { runtime, ring, system } = await createPairedRig()
  await finish(runtime.destroy())
  expect([ring.state, vi.getTimerCount(), system.eventNames()]).toEqual(['disconnected', 0, []])
})

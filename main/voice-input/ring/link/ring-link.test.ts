/*
 * Drives links against fake rings and a fake radio and checks what an owner would notice: the
 * view, the callbacks, the requests that reach the ring and the reported faults. Time is fake and
 * moves when a test lets it pass, so delays can be pinned to the millisecond. Trouble is brought
 * about by changing the fakes: a reply that fails or does not come, a ring that drops or is out of
 * reach, a radio that fails. The groups follow a link from connecting through polling and
 * reconnecting to its end.
 */
import { describe, expect, test, vi } from 'vitest'
import { never, refuse } from '../fake-sdk.fixture'
import { connectedRig, createLinkRig, outcomeOf, pass } from './link-rig.fixture'

const BLUETOOTH_OFF = new Error('Bluetooth is off.')
const BROKEN = new Error('broken')
const ONLINE = { connectionState: 'online', errorCode: null }
const BLOCKED = { connectionState: 'naturally_offline', errorCode: 'RING_BLUETOOTH_OFF' }

describe('connecting', () => {
  test('reads the details that the handshake lacked before it tells the owner', async () => {
    const { ring, linkTo } = createLinkRig()
    const onReady = vi.fn()
    // Blank versions and a battery of 103 count as missing, so the link asks for them itself. It
    // gets 2.1 and 79 but no hardware version: the view then keeps the R0 it was given, while the
    // details of the connection say null.
    ring.replies.initializeGestureRecording = async () => ({
      firmwareVersion: ' ',
      hardwareVersion: '',
      battery: 103,
      charging: 0,
    })
    ring.replies.getVersion = async () => ' 2.1 '
    await linkTo(ring, { onReady, hardwareVersion: 'R0' }).connect()
    expect(onReady).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ ...ONLINE, batteryPercent: 79, firmwareVersion: '2.1', hardwareVersion: 'R0' }),
      { connectionGeneration: 1, connectedBluetoothId: 'ring-a', firmwareVersion: '2.1', hardwareVersion: null },
    )
  })

  test.each([
    { ring: 'refuses the handshake', step: 'handshake', reply: refuse(BROKEN), code: 'RING_INITIALIZATION_FAILED' },
    { ring: 'never answers the handshake', step: 'handshake', reply: never, code: 'RING_INITIALIZATION_FAILED' },
    { ring: 'never accepts the connection', step: 'connect', reply: never, code: 'RING_CONNECT_TIMEOUT' },
  ])('a ring that $ring is released, and the next ring gets the radio', async ({ step, reply, code }) => {
    const { ring, otherRing, radio, linkTo } = createLinkRig()
    if (step === 'connect') ring.beforeConnect = reply
    else ring.replies.initializeGestureRecording = reply
    // Without slow attempts the ring is tried once, so exactly one release is expected.
    const link = linkTo(ring, { timings: { slowReconnectIntervalMs: 0 } })
    // Both connects begin together, so the second ring shows whether the first has given the radio
    // back.
    const outcomes = Promise.all([outcomeOf(link.connect()), outcomeOf(linkTo(otherRing).connect())])
    await pass(30_000)
    expect(await outcomes).toEqual([code, 'ok'])
    expect(link.getView()).toMatchObject({ connectionState: 'error', errorCode: code })
    expect(radio.releasedIds).toEqual(['ring-a'])
  })

  test('a disconnect during the handshake frees ring and radio at once, and nothing reconnects', async () => {
    const { ring, arbitrator, linkTo } = createLinkRig()
    ring.replies.initializeGestureRecording = never
    const link = linkTo(ring)
    const connected = outcomeOf(link.connect())
    await pass()
    await link.disconnect()
    // No time is let pass after the disconnect, so ring and radio must be free by the time it
    // resolves.
    expect([await connected, ring.state, arbitrator.isBusy()]).toEqual(['RING_DISCONNECTED', 'disconnected', false])
    // A resume wakes links that have lost their ring. This one was let go by the user and must
    // stay so.
    arbitrator.onSystemResume()
    await pass(120_000)
    expect(link.getView().connectionState).toBe('manually_disconnected')
  })

  test('a ring that drops as it answers the handshake is not taken for online', async () => {
    const { ring, linkTo } = createLinkRig()
    ring.replies.initializeGestureRecording = () => {
      ring.drop()
      return ring.replies.systemControl()
    }
    expect(await outcomeOf(linkTo(ring).connect())).toBe('RING_DISCONNECTED')
  })

  test('a worker crash during a connect leads to fast attempts, not to an error', async () => {
    const { ring, worker, linkTo } = createLinkRig()
    // The first connect hangs until the worker crashes, and later ones go through.
    ring.beforeConnect = vi.fn(async () => {}).mockImplementationOnce(never)
    const link = linkTo(ring)
    const connected = outcomeOf(link.connect())
    await pass()
    worker.crash()
    expect([await connected, link.getView().connectionState]).toEqual(['RING_DISCONNECTED', 'reconnecting'])
    await pass(1000)
    expect(link.getView()).toMatchObject(ONLINE)
  })
})

describe('polling', () => {
  test('reads the battery every 2 s and the signal every 15 s, until the ring cannot measure it', async () => {
    const { ring, link } = await connectedRig()
    await pass(15_000)
    // Battery reads fall at 2, 4 and so on up to 14 s, which makes seven, and the first signal
    // read at 15 s.
    expect(ring.requests).toEqual([...Array(7).fill('getBatteryStatus'), 'readRssi'])
    ring.replies.readRssi = refuse(new Error('This ring does not support live RSSI.'))
    await pass(60_000)
    // The second read, at 30 s, is refused and ends the sampling. The last value stays in the
    // view.
    expect(ring.requests.filter((name) => name === 'readRssi')).toHaveLength(2)
    expect(link.getView()).toMatchObject({ batteryPercent: 79, rssi: -61, linkQuality: 'good' })
  })

  test('unanswered keep-alives do not overlap, lower the quality, and do not end the polling', async () => {
    const { ring, link } = await connectedRig({ timings: { rssiSampleIntervalMs: 0 } })
    ring.replies.getBatteryStatus = never
    await pass(11_000)
    // The request sent at 2 s is still open at 11 s and holds back the next ones.
    expect(ring.requests).toHaveLength(1)
    await pass(15_000)
    expect(link.getView()).toMatchObject({ ...ONLINE, linkQuality: 'weak' })
    ring.replies.getBatteryStatus = async () => ({ chargingState: 'charging', percent: 12 })
    await pass(45_000)
    expect(link.getView()).toMatchObject({ linkQuality: 'good', batteryPercent: 12, isCharging: true })
  })

  test('a streaming ring is left alone, and the refreshes asked for meanwhile run once afterwards', async () => {
    const callbacks = { onDeviceInfoRefreshed: vi.fn(), onClientAudio: vi.fn() }
    const { ring, otherRing, link, linkTo } = await connectedRig(callbacks)
    await linkTo(otherRing).connect()
    for (let second = 0; second < 20; second++) {
      // Both rings stream, but the callback belongs to the first link, so 20 calls are expected
      // and not 40.
      for (const { events } of [ring, otherRing]) events.emit('audio', new Int16Array(440), 1)
      await pass(1000)
      // Asked 20 times, with true once. The calls are merged into one refresh, and a later false
      // does not undo the true.
      await link.refreshDeviceInformation(second === 3)
    }
    link.setSessionActive(true)
    await pass(10_000)
    expect(ring.requests).toEqual([])
    expect(callbacks.onClientAudio).toHaveBeenCalledTimes(20)
    link.setSessionActive(false)
    await pass(5000)
    expect(callbacks.onDeviceInfoRefreshed).toHaveBeenCalledExactlyOnceWith('ring-a', true)
  })

  test('a failed wipe leaves the ring online and polled', async () => {
    const { ring, link } = await connectedRig()
    ring.replies.formatFs = refuse(BROKEN)
    expect(await outcomeOf(link.formatFs())).toBe('RING_WIPE_FAILED')
    await pass(2000)
    expect(ring.requests).toEqual(['formatFs', 'getBatteryStatus'])
  })
})

describe('reconnecting', () => {
  test('a lost ring interrupts its take, gets five fast attempts and then one every 30 s', async () => {
    const onActiveCaptureInterrupted = vi.fn()
    const { ring, radio, link, faults } = await connectedRig({ onActiveCaptureInterrupted })
    const droppedAtMs = performance.now()
    link.setSessionActive(true)
    ring.isNear = false
    ring.drop()
    // The delays are 1, 2, 4, 8 and 15 s, then 30 s. With 5 s of scanning in between, the first
    // scan runs from 1 to 6 s, the second starts at 6 + 2 = 8, the third at 13 + 4 = 17, and the
    // first slow one at 55 + 30 = 85.
    await pass(125_000)
    // Each attempt scans for 5 s before the next delay begins.
    expect(radio.scanTimesMs.map((atMs) => (atMs - droppedAtMs) / 1000)).toEqual([1, 8, 17, 30, 50, 85, 120])
    expect(link.getView()).toMatchObject({ connectionState: 'error', errorCode: 'RING_DISCONNECTED' })
    expect(onActiveCaptureInterrupted).toHaveBeenCalledExactlyOnceWith('RING_DISCONNECTED')

    link.dismissError()
    // The next slow scan runs from 155 to 160 s and finds nothing, which must not bring the
    // dismissed error back.
    await pass(35_000)
    expect(link.getView()).toMatchObject({ connectionState: 'naturally_offline', errorCode: null })
    ring.isNear = true
    await pass(30_000)
    expect([link.getView().connectionState, faults]).toEqual(['online', []])
  })

  test('a handshake that fails in every attempt is reported once', async () => {
    const { ring, link, faults } = await connectedRig()
    ring.replies.initializeGestureRecording = refuse(BROKEN)
    ring.drop()
    // The five fast delays add up to 30 s, so slow attempts fall into the 100 s too. They fail as
    // well but add no report.
    await pass(100_000)
    expect(link.getView().errorCode).toBe('RING_INITIALIZATION_FAILED')
    expect(faults.map(({ key }) => key)).toEqual([['protocol_handshake_failure', 'ring_initialization_failed']])
  })

  // For a ring that stays away, the first fast scan runs from 1 to 6 s, the last from 50 to 55 s
  // and the first slow one from 85 to 90 s. The times below fall inside these.
  test.each([
    { scan: 'the first fast scan', afterMs: 2000 },
    { scan: 'the last fast scan', afterMs: 51_000 },
    { scan: 'a slow scan', afterMs: 86_000 },
  ])('goes on when somebody else cancels $scan', async ({ afterMs }) => {
    const { ring, arbitrator, link } = await connectedRig()
    ring.isNear = false
    ring.drop()
    await pass(afterMs)
    expect(arbitrator.isBusy()).toBe(true)
    await arbitrator.cancelActiveScan()
    ring.isNear = true
    await pass(30_000)
    expect(link.getView()).toMatchObject(ONLINE)
  })

  test('rests while the computer sleeps, and tries at once when it wakes', async () => {
    const { ring, radio, arbitrator, link } = await connectedRig()
    ring.isNear = false
    ring.drop()
    await pass(2000)
    await arbitrator.onSystemSuspend()
    ring.isNear = true
    await pass(100_000)
    // The one scan is the one that the sleep cut off. Neither a retry nor a slow attempt may run
    // before the resume.
    expect(radio.scanTimesMs).toHaveLength(1)
    arbitrator.onSystemResume()
    await pass()
    expect(link.getView()).toMatchObject(ONLINE)
  })

  test('a ring that a restore did not find is looked for in the background', async () => {
    const { ring, linkTo } = createLinkRig()
    const link = linkTo(ring)
    link.markConnectError('RING_NOT_FOUND')
    // One millisecond short of the slow interval of 30 s, so the error is still shown. The next
    // millisecond starts the attempt.
    await pass(29_999)
    expect(link.getView()).toMatchObject({ connectionState: 'error', errorCode: 'RING_NOT_FOUND' })
    await pass(1)
    expect(link.getView()).toMatchObject(ONLINE)
  })
})

describe('Bluetooth going off', () => {
  async function switchedOffAndOn() {
    const rig = await connectedRig()
    // The link learns of the failure from its first fast scan, 1 s after the drop. The radio works
    // again when this function returns, but the link still takes it for blocked.
    rig.radio.failure = BLUETOOTH_OFF
    rig.ring.drop()
    await pass(1000)
    expect(rig.link.getView()).toMatchObject(BLOCKED)
    rig.radio.failure = null
    return rig
  }

  test('the ring returns with the next probe', async () => {
    const { link } = await switchedOffAndOn()
    await pass(3000)
    expect(link.getView()).toMatchObject(ONLINE)
  })

  test('a ring that the user reconnected before the probe proves that Bluetooth is back', async () => {
    const { link, arbitrator } = await switchedOffAndOn()
    await link.reconnect()
    expect(arbitrator.getRadioBlocker()).toBeNull()
    await pass(3000)
    // A third connection would mean that the probe had disturbed a ring that was already online.
    expect(link.getState()).toMatchObject({ phase: { kind: 'online' }, connectionGeneration: 2 })
  })

  test("the probe does not cut the user's reconnect short", async () => {
    const { link, ring } = await switchedOffAndOn()
    // Connecting takes 4 s, so the probe, which comes within 3 s, falls into it.
    ring.beforeConnect = () => new Promise((resolve) => setTimeout(resolve, 4000))
    const outcome = outcomeOf(link.reconnect())
    await pass(5000)
    expect([await outcome, link.getView()]).toMatchObject(['ok', ONLINE])
  })
})

describe('ending', () => {
  test('a name reset that is not answered holds the disconnect up for 2.5 s', async () => {
    const { ring, link } = await connectedRig()
    const setBtName = vi.fn(never)
    ring.replies.setBtName = setBtName
    const disconnected = link.disconnect({ resetDeviceName: true })
    await pass(2499)
    expect([link.getView().connectionState, ring.state]).toEqual(['disconnecting', 'connected'])
    await pass(1)
    await disconnected
    expect([link.getView().connectionState, ring.state]).toEqual(['manually_disconnected', 'disconnected'])
    expect(setBtName).toHaveBeenCalledExactlyOnceWith('corvelle')
  })

  test('destroy releases the ring and leaves no timer or observer', async () => {
    const { ring, link } = await connectedRig()
    const observer = vi.fn()
    link.onStateObserver(observer)
    link.destroy()
    await pass()
    // The count covers the timers of the whole rig, so a single one left running would fail the
    // test.
    expect([ring.state, vi.getTimerCount(), observer.mock.calls]).toEqual(['disconnected', 0, []])
  })
})

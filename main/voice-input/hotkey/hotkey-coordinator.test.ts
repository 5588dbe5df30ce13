/*
 * Runs the real coordinator, reducer included, against a fake listener process, fake pages and a
 * fake clock. `setUp` keeps two records: `heard` collects what the coordinator reports to the
 * outside, and `commands` what it sends to the process. `listen` builds on it and brings the
 * listener to ready, then empties both records, so a test that starts there sees only what it
 * causes itself. Tests speak for the process through `tell` and `report`, or by calling the
 * callbacks it was started with.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow, WebContents } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { HelperProcessOptions } from '#main/native-helpers/helper-process'
import { DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS } from '#shared/voice-input-domain/shortcut-chord'
import { createVoiceInputHotkeyCoordinator } from './hotkey-coordinator'

beforeEach(() => {
  // The restart delay and the query timeout are stepped through by hand. This has to come before
  // `setUp`, so that no real timer is set.
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A fake page or window that emits events. */
const createHostObject = <Kind>() => Object.assign(new EventEmitter(), { isDestroyed: () => false }) as unknown as Kind

/** A coordinator with a fake listener that the test controls. */
function setUp({ os = 'mac' as 'mac' | 'linux' } = {}) {
  const heard: unknown[] = []
  const commands: { type: string }[] = []
  const processes: HelperProcessOptions[] = []
  // An object and not a plain boolean, so that a test can change the value, or put a getter in its
  // place, after the coordinator was built.
  const line = { isWritable: true }
  const page = createHostObject<WebContents>()
  const window = createHostObject<BrowserWindow>()
  const appEvents = new EventEmitter()
  const powerEvents = new EventEmitter()
  // The fake `take` calls `onFree` at once, so `reconcile` reaches `startHelperProcess` before it
  // returns and tests can look at `processes[0]` right away.
  const coordinator = createVoiceInputHotkeyCoordinator({
    platform: { os, nativeOs: 'linux', osVersion: '', isPackaged: false },
    hostPid: 42,
    keys: { take: ({ onFree }) => onFree(), release() {} },
    log: { info() {}, warn() {}, error() {} },
    resolveDarwinHelperBinaryPath: (name) => `/bin/${name}`,
    startHelperProcess(process) {
      processes.push(process)
      return {
        isWritable: () => line.isWritable,
        // `push` returns the new length, so a recorded command gives true. On a closed line
        // nothing is recorded and the result is false, which the coordinator takes as a failed
        // write.
        write: (command) => line.isWritable && commands.push(command as { type: string }) > 0,
        endInput() {},
        // Signals share the list with commands, so a test can check that 'shutdown' comes before
        // 'SIGTERM'.
        kill: (signal) => commands.push({ type: signal }),
        detach() {},
      }
    },
    appEvents,
    powerEvents,
    checkPlatformPermission: () => 'ready',
    resolveOwnerWindow: () => window,
    addBreadcrumb() {},
    onGesture: ({ type }) => heard.push(type),
    onHandoff: ({ type }) => heard.push(type),
    onHealthChanged: ({ status }) => heard.push(status.kind),
    sendCaptureEvent: (_, { type }) => heard.push(type),
    // A probe event with a reason is noted as, for example, "probe_stopped window_blur".
    sendProbeEvent: (_, event) => heard.push('reason' in event ? `${event.type} ${event.reason}` : event.type),
  })
  // Speaks as the newest process, one JSON line at a time. Does nothing before a process has
  // started.
  const tell = (event: object) => processes.at(-1)?.onLine(JSON.stringify({ ts: 1, ...event }))
  // A ready report unless `changes` says otherwise, since later fields replace earlier ones.
  const report = (changes = {}) => tell({ family: 'health', type: 'status', state: 'ready', ...changes })
  // Empties the record as it reads, so the next call returns only newer commands.
  const typesOfCommands = () => commands.splice(0).map(({ type }) => type)
  return { coordinator, heard, typesOfCommands, processes, line, page, window, appEvents, powerEvents, tell, report }
}

const slots = DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS
const wanted = { active: true, permissionAllowed: true, slots, overlay: { kind: 'none' } } as const

function listen() {
  const running = setUp()
  running.coordinator.reconcile(wanted)
  // Without this report a capture or probe would be refused with 'listener_not_ready'.
  running.report()
  running.typesOfCommands()
  // Emptied in place, because the coordinator's callbacks push to this very array.
  running.heard.length = 0
  return running
}

test('starts the listener, forwards its events, and restarts it after it exits', () => {
  const { coordinator, heard, typesOfCommands, processes, tell, report } = setUp()
  coordinator.reconcile(wanted)
  expect(processes[0]).toMatchObject({ path: '/bin/macos-fn-listener', args: ['--host-pid', '42'] })
  report()
  tell({ family: 'gesture', type: 'shortcut_up', slot: 'dictation' })
  // An end arrives in two steps, `onExited` and then `onExit` with the code or signal. Together
  // they give a single 'error'.
  processes[0]?.onExited?.()
  processes[0]?.onExit({ code: null, signal: 'SIGKILL' })
  expect(heard).toEqual(['starting', 'ready', 'shortcut_up', 'error'])

  // The first restart is due after 1000 ms: at 999 there is still one process, a millisecond later
  // there are two. Each process is sent its own policy, hence two commands.
  vi.advanceTimersByTime(999)
  expect(processes).toHaveLength(1)
  vi.advanceTimersByTime(1)
  expect(processes).toHaveLength(2)
  expect(typesOfCommands()).toEqual(['apply_policy', 'apply_policy'])
})

test('a listener that the system refuses to start is tried again like any other', () => {
  const { coordinator, heard, processes } = setUp()
  // `startHelperProcess` calls `push` first, so this makes the first start throw. The second
  // attempt reaches the real `push` again.
  const push = vi.spyOn(processes, 'push').mockImplementationOnce(() => {
    throw new Error('EAGAIN')
  })
  coordinator.reconcile(wanted)
  expect(heard).toEqual(['error'])
  vi.advanceTimersByTime(1000)
  expect(push).toHaveBeenCalledTimes(2)
  expect(heard.at(-1)).toBe('starting')
})

test('is disposed once, and refuses requests afterwards', async () => {
  const { coordinator, typesOfCommands, powerEvents } = listen()
  coordinator.dispose()
  coordinator.dispose()
  powerEvents.emit('resume')
  // One shutdown and one signal: the second `dispose` and the wake-up after it add nothing.
  expect(typesOfCommands()).toEqual(['shutdown', 'SIGTERM'])
  await expect(coordinator.captureShortcut('dictation')).rejects.toMatchObject({ code: 'voice_input_disabled' })
  expect(() => coordinator.startShortcutProbe()).toThrow('voice_input_disabled')
  expect(await coordinator.probeHealth()).toMatchObject({ status: { kind: 'idle' }, running: false })
})

test('answers the captured chord', async () => {
  const { coordinator, heard, page, tell } = listen()
  const chord = coordinator.captureShortcut('dictation', page)
  // "capture-1" is the listener's id for the first capture. The test has to use it, as the page's
  // own id is not what the listener answers with.
  tell({ family: 'capture', type: 'capture_completed', captureId: 'capture-1', slot: 'dictation', keys: ['f13'] })
  expect(await chord).toEqual({ keys: ['f13'] })
  expect(heard).toEqual(['capture_completed'])
})

type Running = ReturnType<typeof listen>

// Columns: what happens, how to cause it, and the reasons expected for a capture and for a probe.
// Null means that it goes on. The reasons can differ: a closing window gives a capture
// 'window_closed' but a probe just 'stopped'.
test.each<[string, (running: Running) => void, string | null, string | null]>([
  ['its window loses the focus', ({ window }) => window.emit('blur'), 'window_blur', 'window_blur'],
  ['its window closes', ({ window }) => window.emit('close'), 'window_closed', 'stopped'],
  ['its page is gone', ({ page }) => page.emit('destroyed'), 'renderer_gone', 'stopped'],
  ['the application steps back', ({ appEvents }) => appEvents.emit('did-resign-active'), 'app_blur', 'window_blur'],
  [
    'another window of ours loses the focus',
    ({ appEvents }) => appEvents.emit('browser-window-blur', {}, createHostObject<BrowserWindow>()),
    null,
    null,
  ],
])('when %s, a capture or probe ends accordingly', async (_, act, captureReason, probeReason) => {
  const capturing = listen()
  const refusals: unknown[] = []
  capturing.coordinator.captureShortcut('dictation', capturing.page).catch(({ reason }) => refusals.push(reason))
  act(capturing)
  // Lets the rejection reach `catch`. Awaiting the capture itself would hang in the row where it
  // goes on.
  await Promise.resolve()
  await Promise.resolve()
  expect(refusals).toEqual(captureReason === null ? [] : [captureReason])

  // A second coordinator, so that the capture above cannot influence the probe.
  const probing = listen()
  probing.coordinator.startShortcutProbe(probing.page)
  act(probing)
  expect(probing.heard).toEqual(probeReason === null ? [] : [`probe_stopped ${probeReason}`])
})

test('a capture whose caller gave up is refused, once the listener could have served it', async () => {
  const { coordinator, report } = listen()
  const capture = () => coordinator.captureShortcut('dictation', undefined, AbortSignal.abort())
  await expect(capture()).rejects.toMatchObject({ code: 'capture_cancelled', reason: 'external' })
  // The signal is still aborted, yet the answer changes: a listener that is not ready is reported
  // ahead of the caller's cancellation.
  report({ state: 'starting' })
  await expect(capture()).rejects.toMatchObject({ code: 'listener_not_ready' })
})

test('a probe that cannot be sent to the listener does not start', () => {
  const { coordinator, line, heard } = listen()
  // The first read, for the conditions of the request, says yes; later ones say no. The probe is
  // thus accepted and then fails when its policy is written.
  Object.defineProperty(line, 'isWritable', { get: vi.fn().mockReturnValueOnce(true).mockReturnValue(false) })
  expect(() => coordinator.startShortcutProbe()).toThrow('listener_not_ready')
  expect(heard).toEqual(['error'])
})

test('secure input is read live, or taken from memory when no answer comes', async () => {
  const { coordinator, typesOfCommands, report, processes } = listen()
  const both = Promise.all([coordinator.probeHealth(), coordinator.probeHealth()])
  expect(typesOfCommands()).toEqual(['query_status', 'query_status'])
  // One report answers both open queries.
  report({ reason: 'query', secureInput: true })
  expect((await both).map(({ secureInput }) => secureInput)).toEqual([true, true])

  const late = coordinator.probeHealth()
  // 150 ms is the default timeout. The value true was remembered from the report above.
  vi.advanceTimersByTime(150)
  expect(await late).toMatchObject({ secureInput: true })

  const lost = coordinator.probeHealth()
  // No time passes here, so it is the end of the process that answers the open query.
  processes[0]?.onExit({ code: 1, signal: null })
  expect(await lost).toMatchObject({ secureInput: false, running: false })
})

test('starts nothing outside macOS', () => {
  const { coordinator, heard, processes } = setUp({ os: 'linux' })
  coordinator.reconcile(wanted)
  // The failure is reported through health, without any attempt to start a process.
  expect({ heard, processes }).toEqual({ heard: ['error'], processes: [] })
})

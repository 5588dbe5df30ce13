import { expect, test } from 'vitest'
import { DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS, type ShortcutKey } from '#shared/voice-input-domain/shortcut-chord'
import {
  createInitialHotkeyCoordinatorState,
  type HotkeyCoordinatorEffect,
  type HotkeyCoordinatorEvent,
  type HotkeyCoordinatorState,
} from './hotkey-coordinator-state'
import { reduceHotkeyCoordinator } from './hotkey-coordinator-state-machine'
import type { HotkeyDaemonEvent, HotkeyStatusEvent } from './hotkey-protocol'

type Overlay = HotkeyCoordinatorState['desired']['overlay']

/** Plays events one after another. `effects` are those of the last one. */
function createPlayer() {
  let state = createInitialHotkeyCoordinatorState()
  let effects: readonly HotkeyCoordinatorEffect[] = []
  function play(...events: HotkeyCoordinatorEvent[]): readonly HotkeyCoordinatorEffect[] {
    for (const event of events) ({ state, effects } = reduceHotkeyCoordinator(state, event))
    return effects
  }
  const hear = (event: HotkeyDaemonEvent, processId = state.childProcessId ?? 0) =>
    play({ type: 'DAEMON_EVENT', processId, event })
  return {
    play,
    hear,
    getState: () => state,
    reconcile: (changes: Partial<HotkeyCoordinatorState['desired']> = {}) =>
      play({ type: 'RECONCILE', desired: { ...wanted, ...changes } }),
    confirm: () => play({ type: 'CHILD_SPAWNED', processId: state.childProcessId ?? 0, helperBinaryPath: '/listener' }),
    report: (reported: HotkeyStatusEvent['state']) =>
      hear({ family: 'health', type: 'status', state: reported, ts: 1 }),
    close: (code: number | null) =>
      play({ type: 'CHILD_CLOSED', processId: state.childProcessId ?? 0, code, signal: null }),
  }
}

const wanted = {
  active: true,
  permissionAllowed: true,
  slots: DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS,
  overlay: { kind: 'none' } as Overlay,
}

function startListener() {
  const player = createPlayer()
  player.reconcile()
  player.confirm()
  player.report('ready')
  return player
}

const typesOf = (effects: readonly HotkeyCoordinatorEffect[]) => effects.map(({ type }) => type)
const delayOf = (effects: readonly HotkeyCoordinatorEffect[]) =>
  effects.find((effect) => effect.type === 'schedule_backoff_timer')?.delayMs

const request = {
  platformSupported: true,
  platformPermission: 'ready',
  stdinWritable: true,
  ownerDestroyed: false,
  activeCaptureOwnerDestroyed: false,
} as const
const captureBegin = {
  type: 'CAPTURE_BEGIN',
  slot: 'dictation',
  allowSlotConflict: false,
  signalAborted: false,
  ...request,
} as const
const completed = (captureId: string, keys: ShortcutKey[]) =>
  ({ family: 'capture', type: 'capture_completed', ts: 1, captureId, slot: 'dictation', shortcut: { keys } }) as const

test('restarts a failing listener indefinitely, with growing delays', () => {
  const { reconcile, confirm, close, play } = createPlayer()
  reconcile()
  const delays = Array.from({ length: 7 }, () => {
    confirm()
    const delay = delayOf(close(0))
    expect(typesOf(play({ type: 'BACKOFF_TIMER_FIRED' }))).toEqual(['spawn_child'])
    return delay
  })
  expect(delays).toEqual([1000, 2000, 5000, 15_000, 30_000, 30_000, 30_000])
})

test('resets the failure count only after a listener stayed ready', () => {
  const { close, confirm, play, report } = startListener()
  const failAndReturn = () => {
    const delay = delayOf(close(1))
    play({ type: 'BACKOFF_TIMER_FIRED' })
    confirm()
    return { delay, ready: typesOf(report('ready')) }
  }
  expect(failAndReturn()).toEqual({
    delay: 1000,
    ready: ['flush_status_queries', 'arm_ready_reset_timer', 'health_changed'],
  })
  expect(failAndReturn().delay).toBe(2000)
  // The event tap was lost in between: the time counts from its recovery.
  expect(typesOf(report('tap_disabled'))).toContain('clear_ready_reset_timer')
  expect(typesOf(report('tap_recovered'))).toContain('arm_ready_reset_timer')
  play({ type: 'READY_RESET_TIMER_FIRED' })
  expect(failAndReturn().delay).toBe(1000)
})

test.each([
  ['its exit code', [], 3, 'Accessibility permission is required.'],
  [
    'an error that it reported',
    [
      {
        family: 'health',
        type: 'permission_error',
        kind: 'event_tap',
        ts: 1,
        message: 'Failed to create macOS keyboard event tap.',
      },
    ] as const,
    0,
    'Failed to create macOS keyboard event tap.',
  ],
])(
  'without its permission, reported by %s, the listener stays down until it is restarted',
  (_, events, code, message) => {
    const { hear, close, play, reconcile, getState } = startListener()
    for (const event of events) hear(event)
    close(code)
    expect(getState().listenerStatus).toEqual({ kind: 'permission_error', message })

    reconcile()
    play({ type: 'WAKE_OR_FOCUS', trigger: 'resume' }, { type: 'BACKOFF_TIMER_FIRED' })
    expect(getState().childProcessId).toBeNull()
    expect(typesOf(play({ type: 'RESTART' }))).toEqual(['spawn_child'])
  },
)

test('waking up starts a waiting listener at once and asks a running one how it is', () => {
  const { close, confirm, play } = startListener()
  expect(typesOf(play({ type: 'WAKE_OR_FOCUS', trigger: 'resume' }))).toEqual(['write_query_status'])
  expect(play({ type: 'WAKE_OR_FOCUS', trigger: 'app-window-focus' })).toEqual([])
  close(1)
  const woken = typesOf(play({ type: 'WAKE_OR_FOCUS', trigger: 'app-window-focus' }))
  expect(woken).toEqual(['clear_backoff_timer', 'add_breadcrumb', 'spawn_child'])
  confirm()
  expect(delayOf(close(1))).toBe(2000)
})

test('the policy is written when it changes, to a new process in any case, and its revision only grows', () => {
  const { reconcile, play, confirm, getState } = startListener()
  expect(reconcile()).toEqual([])
  const [write] = reconcile({
    slots: { ...wanted.slots, assistantShortcut: wanted.slots.dictationShortcut },
  })
  expect(write).toMatchObject({ command: { revision: 2, slots: { dictation: ['fn'], assistant: null } } })
  play({ type: 'RESTART' })
  expect(confirm()[0]).toMatchObject({ type: 'write_policy', command: { revision: 3 } })
  play({ type: 'POLICY_WRITE_FAILED', processId: getState().childProcessId ?? 0 })
  expect(reconcile({ slots: { ...wanted.slots, assistantShortcut: null } })).toMatchObject([
    { command: { revision: 4 } },
  ])
})

test('one key press ends a hands-free session, and none of an earlier one', () => {
  const { reconcile, hear } = startListener()
  const press = (type: 'latched_finish' | 'escape_pressed', sessionEpoch: number) =>
    typesOf(hear({ family: 'gesture', type, ts: 1, slot: 'dictation', sessionEpoch }))
  reconcile({ overlay: { kind: 'latched', sessionEpoch: 7 } })
  expect(press('escape_pressed', 6)).toEqual([])
  expect(press('latched_finish', 7)).toEqual(['emit_gesture'])
  expect(press('escape_pressed', 7)).toEqual([])
})

test('an offer is confirmed once, while it stands', () => {
  const { reconcile, hear } = startListener()
  const confirm = () =>
    typesOf(hear({ family: 'handoff', type: 'handoff_confirm', ts: 1, slot: 'assistant', handoffEpoch: 3 }))
  expect(confirm()).toEqual([])
  reconcile({ overlay: { kind: 'handoff', handoffEpoch: 3, ttlMs: 0 } })
  expect([confirm(), confirm()]).toEqual([['emit_handoff'], []])
})

test('a page captures a chord, while the session waits with its mode', () => {
  const { play, hear, reconcile } = startListener()
  expect(play(captureBegin)).toMatchObject([
    { type: 'attach_capture_guardrails', publicCaptureId: 'capture-1' },
    { command: { overlay: { kind: 'capture', captureId: 'capture-1', slot: 'dictation', timeoutMs: 30_000 } } },
  ])
  expect(reconcile({ overlay: { kind: 'latched', sessionEpoch: 1 } })).toEqual([])
  expect(
    hear({ family: 'gesture', type: 'shortcut_down', slot: 'dictation', initialMode: 'dictation', ts: 1 }),
  ).toEqual([])

  // The assistant has this chord already: the listener starts over, the page does not notice.
  expect(hear(completed('capture-1', ['fn', 'space']))).toMatchObject([
    { type: 'log_capture_rejected', reason: 'duplicate_slot_conflict' },
    { event: { type: 'capture_rejected', captureId: 'capture-1' } },
    { command: { overlay: { captureId: 'capture-2' } } },
  ])
  expect(hear(completed('capture-1', ['f13']))).toEqual([])
  expect(hear(completed('capture-2', ['f13']))).toMatchObject([
    { type: 'detach_capture_guardrails' },
    { command: { overlay: { kind: 'latched' } } },
    { event: { type: 'capture_completed', captureId: 'capture-1', shortcut: { keys: ['f13'] } } },
    { type: 'resolve_capture', publicCaptureId: 'capture-1' },
  ])
})

test('a second page has to wait for the first, unless that one is gone', () => {
  const { play } = startListener()
  play(captureBegin)
  expect(play(captureBegin)).toEqual([{ type: 'reject_new_capture', code: 'capture_already_active' }])
  const effects = play({ ...captureBegin, activeCaptureOwnerDestroyed: true })
  expect(effects).toMatchObject([
    { type: 'detach_capture_guardrails' },
    { event: { type: 'capture_cancelled', reason: 'renderer_gone' } },
    { type: 'reject_capture', code: 'capture_cancelled', reason: 'renderer_gone' },
    { type: 'attach_capture_guardrails', publicCaptureId: 'capture-2' },
    { type: 'write_policy' },
  ])
})

test('a new probe takes the place of the old one', () => {
  const { play } = startListener()
  play({ type: 'PROBE_BEGIN', ...request })
  expect(play({ type: 'PROBE_BEGIN', ...request })).toMatchObject([
    { event: { type: 'probe_stopped', probeId: 'probe-1', reason: 'stopped' } },
    { type: 'detach_probe_guardrails' },
    { type: 'attach_probe_guardrails', probeId: 'probe-2' },
    { type: 'write_policy' },
  ])
})

test.each<[string, HotkeyCoordinatorEvent, string, string]>([
  [
    'the permission',
    { type: 'RECONCILE', desired: { ...wanted, permissionAllowed: false } },
    'tap_interrupted',
    'accessibility_not_ready',
  ],
  [
    'voice input',
    { type: 'RECONCILE', desired: { ...wanted, active: false } },
    'listener_stopped',
    'voice_input_disabled',
  ],
  [
    'the listener',
    { type: 'CHILD_CLOSED', processId: 1, code: 1, signal: null },
    'tap_interrupted',
    'listener_not_ready',
  ],
  ['the coordinator', { type: 'DISPOSE' }, 'listener_stopped', 'listener_not_ready'],
])('a capture ends with %s', (_, event, reason, code) => {
  const { play } = startListener()
  play(captureBegin)
  const effects = play(event)
  expect(effects).toContainEqual({
    type: 'send_capture_event',
    event: { type: 'capture_cancelled', captureId: 'capture-1', slot: 'dictation', reason },
  })
  expect(effects).toContainEqual({ type: 'reject_capture', publicCaptureId: 'capture-1', code })
})

test('ignores events of an earlier process, and events after disposal', () => {
  const { play, hear, getState } = startListener()
  play({ type: 'RESTART' })
  const before = getState()
  expect(hear({ family: 'health', type: 'status', state: 'ready', ts: 1 }, 1)).toEqual([])
  expect(getState()).toBe(before)
  play({ type: 'DISPOSE' })
  const ended = getState()
  play({ type: 'RESTART' }, { type: 'RECONCILE', desired: wanted })
  expect(getState()).toBe(ended)
})

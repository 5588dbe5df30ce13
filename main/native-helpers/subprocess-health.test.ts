/*
 * Checks how single faults and combinations of them are reduced to one state for the key listener
 * and one for the rings. The rows with several conditions at once fix which of them takes
 * precedence.
 */
import { expect, test } from 'vitest'
import { resolveRingServiceState, summarizeVoiceInputSubprocessHealth } from './subprocess-health'

/**
 * The base for the key listener cases. Each case replaces whole top-level fields, so a change
 * inside `hotkeyHealth` has to copy its other fields.
 */
const healthy = {
  supported: true,
  running: true,
  runtimeFailure: null,
  hotkeyActive: true,
  hotkeyHealth: { status: { kind: 'ready' }, running: true, fnSystemSuppression: 'active' },
  accessibilityReading: 'granted',
  ringEnabled: false,
  ringSnapshot: null,
} as const

test.each([
  { case: 'all well', change: {}, state: 'healthy' },
  { case: 'no accessibility', change: { accessibilityReading: 'denied' }, state: 'degraded' },
  {
    case: 'a missing program, whatever else is missing',
    change: {
      accessibilityReading: 'denied',
      hotkeyHealth: { ...healthy.hotkeyHealth, status: { kind: 'missing_binary', message: '' } },
    },
    state: 'failed',
  },
  { case: 'not meant to run', change: { hotkeyActive: false }, state: 'inactive' },
] as const)('the key listener with $case is $state', ({ change, state }) => {
  expect(summarizeVoiceInputSubprocessHealth({ ...healthy, ...change }).hotkeyListenerState).toBe(state)
})

test.each([
  { ring: 'updating_firmware', stage: 'scanning', state: 'upgrading' },
  { ring: 'online', stage: 'rebinding', state: 'connecting' },
  { ring: 'renaming', stage: 'idle', state: 'connected' },
  { ring: 'manually_disconnected', stage: 'idle', state: 'idle' },
])('a ring $ring while pairing is $stage counts as $state', ({ ring, stage, state }) => {
  // The firmware status is idle in every row, so 'upgrading' comes from the connection state
  // alone. The second row shows that a pairing stage outranks a ring that is online.
  const rings = [{ connectionState: ring, dfuState: { status: 'idle' } }]
  expect(resolveRingServiceState(true, { rings, pairingFlow: { stage } })).toBe(state)
})

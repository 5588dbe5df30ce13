import { expect, test } from 'vitest'
import { collectDesktopDiagnostics } from './diagnostics-collector'
import { createPowerLifecycleRecorder } from './power-recorder'

test('a source that fails leaves its gap, and the last ten sleeps are known', async () => {
  const recorder = createPowerLifecycleRecorder(() => 0)
  for (let suspendEpoch = 1; suspendEpoch <= 11; suspendEpoch += 1) {
    recorder.recordSuspended({ suspendEpoch, reason: 'system-sleep' })
  }
  recorder.recordResumed({ suspendEpoch: 3, reason: 'system-sleep' })

  const fail = () => {
    throw new Error('Broken')
  }
  const subprocesses = {
    audioteeActive: true,
    voiceInputState: 'running',
    hotkeyListenerState: '',
    ringServiceState: '',
  }
  const slice = await collectDesktopDiagnostics({
    getRedactionHints: fail,
    readLog: () => Promise.reject(new Error('Broken')),
    getPowerLifecycle: recorder.getSnapshot,
    getActiveWindowCount: () => 2,
    getSubprocesses: () => subprocesses,
    getVaultLocks: fail,
    getRecentFaults: fail,
    isSentryActive: fail,
  })
  expect(slice).toEqual({
    desktopMainLog: null,
    desktopHost: {
      suspendEpoch: 11,
      recentPowerTransitions: expect.objectContaining({ length: 10 }),
      activeWindowCount: 2,
      subprocesses,
    },
    vaultLocks: null,
    recentMainFaults: [],
    redactionHints: null,
    sentryActive: false,
  })
  expect(slice.desktopHost?.recentPowerTransitions.at(-1)).toMatchObject({ kind: 'resumed', suspendEpoch: 11 })
})

import { expect, test } from 'vitest'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { VoiceInputDiagnostics } from '#shared/ipc/voice-input'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { createListenerDiagnostics } from './listener-diagnostics'
import { IDLE_VOICE_INPUT_SNAPSHOT } from './voice-input-snapshots'

function startListener() {
  const snapshots = createExternalStore<VoiceInputSnapshot | null>(IDLE_VOICE_INPUT_SNAPSHOT)
  const answers: ((secureInput: boolean) => void)[] = []
  const listener = createListenerDiagnostics(
    { getSnapshot: snapshots.get, subscribe: snapshots.subscribe },
    {
      getDiagnostics: () =>
        new Promise((resolve) => {
          answers.push((secureInput) => resolve({ success: true, data: { secureInput } as VoiceInputDiagnostics }))
        }),
      command: async () => ({ success: true, data: undefined }),
    },
  )
  return { listener, snapshots, answers, secureInput: () => listener.latest.get()?.diagnostics.secureInput }
}

test('an answer counts only for the snapshot that it was asked for', async () => {
  const { listener, snapshots, answers, secureInput } = startListener()
  const asked = [listener.refreshDiagnostics(), listener.refreshDiagnostics()]
  expect(answers).toHaveLength(1)
  snapshots.set({ ...IDLE_VOICE_INPUT_SNAPSHOT, historyRevision: 1 })
  answers[0]?.(true)
  await Promise.all(asked)
  expect(secureInput()).toBeUndefined()
})

test('after a new start of the listener, only what is asked from then on counts', async () => {
  const { listener, answers, secureInput } = startListener()
  const before = listener.refreshDiagnostics()
  const restarted = listener.retryHotkeyListener()
  await expect.poll(() => answers.length).toBe(2)
  answers[1]?.(false)
  await restarted
  answers[0]?.(true)
  await before
  expect(secureInput()).toBe(false)
})

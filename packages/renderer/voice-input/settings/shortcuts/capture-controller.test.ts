/*
 * Drives the capture controller through a hand-operated bridge, so that each test decides when the
 * core sends an event, answers a request or finishes a cancel. The helper starts a dictation
 * capture and returns the handles for this, together with a log of calls. The tests then check the
 * order of the calls, the number of saves and the slot's state, above all when results arrive late
 * or belong to another capture.
 */
import { expect, test, vi } from 'vitest'
import type { ShortcutCaptureEvent } from '#shared/ipc/voice-input'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { type CaptureBridge, createShortcutCaptureController } from './capture-controller'
import type { ShortcutSaveResult, ShortcutToSave } from './capture-state'

/**
 * Taken from the bridge's own signature, so the fixtures stop compiling if the reply changes
 * shape.
 */
type CaptureReply = Awaited<ReturnType<CaptureBridge['captureActivationShortcut']>>

const CHORD: VoiceInputActivationShortcut = { keys: ['control', 'key_k'] }
/**
 * Events built from this belong to the running capture. Tests override captureId with 'capture-0'
 * to imitate a different one.
 */
const EVENT = { captureId: 'capture-1', slot: 'dictation' } as const
const COMPLETED = { ...EVENT, type: 'capture_completed', shortcut: CHORD } as const
const CAPTURED: CaptureReply = { success: true, data: CHORD }
/**
 * Fits both a capture reply and a save result, as the table below uses it for each.
 */
const failure = (code: string) => ({ success: false, error: { code, message: '', retryable: false } }) as const
/**
 * A timer callback runs after the promise callbacks already queued, so awaiting this lets the
 * controller's promise chains finish.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

/** Starts a capture of the dictation slot against a core that answers when told to. */
function startCapture(saveResult: ShortcutSaveResult = { success: true }) {
  // One shared log for the bridge and the focus callback, which makes their relative order
  // testable.
  const calls: string[] = []
  // These do nothing until the controller calls the bridge, which swaps in the real listener and
  // resolvers.
  const core = { push(_: ShortcutCaptureEvent) {}, reply(_: CaptureReply) {}, finishCancel() {} }
  const saveShortcut = vi.fn(async (_: ShortcutToSave) => saveResult)
  const bridge: CaptureBridge = {
    captureActivationShortcut: (slot) =>
      new Promise((resolve) => {
        calls.push(`capture ${slot}`)
        core.reply = resolve
      }),
    cancelActivationShortcutCapture: () =>
      new Promise((resolve) => {
        // The cancel stays in flight until a test calls finishCancel, so tests that never do so
        // see a cancel that has not returned.
        calls.push('cancel')
        core.finishCancel = () => resolve({ success: true, data: undefined })
      }),
    onShortcutCaptureEvent(listener) {
      core.push = listener
      return () => {}
    },
  }
  const controller = createShortcutCaptureController({
    bridge,
    isCaptureReady: true,
    saveShortcut,
    focusTrigger: () => calls.push('focus'),
  })
  controller.start('dictation', 'shown')
  return { controller, core, calls, saveShortcut, field: () => controller.getState().slots.dictation.uiState }
}

// Columns after the name: the reply to the request, the result of the save, the expected number of
// saves and the expected feedback.
test.each<[string, CaptureReply, ShortcutSaveResult, number, object | null]>([
  ['is saved once', CAPTURED, { success: true }, 1, null],
  ['is not saved when the request fails', failure('capture_failed'), { success: true }, 0, { code: 'capture_failed' }],
  ['can be refused by the settings', CAPTURED, failure('duplicate_slot_conflict'), 1, { kind: 'rejection' }],
])('a chord that the stream reported %s', async (_, reply, saveResult, saves, feedback) => {
  const { core, saveShortcut, field } = startCapture(saveResult)
  core.push(COMPLETED)
  // The field already shows the chord as saving, although the save itself waits for the reply
  // below.
  expect(field()).toEqual({ phase: 'saving', pendingShortcut: CHORD })
  core.reply(reply)
  await settle()
  expect(saveShortcut).toHaveBeenCalledTimes(saves)
  expect(field()).toMatchObject({ phase: 'idle', feedback })
})

test('a rejection stays until the next key goes down, and other captures are ignored', () => {
  const { core, field } = startCapture()
  // No event has tied the capture to an id yet, so this foreign cancellation must not end it.
  core.push({ ...EVENT, captureId: 'capture-0', type: 'capture_cancelled', reason: 'external' })
  core.push({ ...EVENT, type: 'capture_rejected', reason: 'missing_modifier' })
  // An empty preview reports no keys held and has to leave the rejection visible.
  core.push({ ...EVENT, type: 'capture_preview', keys: [] })
  core.push({ ...COMPLETED, captureId: 'capture-0' })
  expect(field()).toMatchObject({ phase: 'capturing', feedback: { reason: 'missing_modifier', sequence: 1 } })
  core.push({ ...EVENT, type: 'capture_preview', keys: ['control'] })
  expect(field()).toEqual({ phase: 'capturing', previewKeys: ['control'], feedback: null })
})

test('the other slot is captured only after the cancel has returned', async () => {
  const { controller, core, calls, field } = startCapture()
  controller.start('assistant', 'shown')
  // The abandoned request fails late. Its epoch is outdated, so the dictation field must show no
  // error.
  core.reply(failure('capture_cancelled'))
  await settle()
  expect(calls).toEqual(['capture dictation', 'cancel'])
  expect(field()).toEqual({ phase: 'idle', feedback: null })
  core.finishCancel()
  await settle()
  expect(calls.at(-1)).toBe('capture assistant')
})

test('a reset during a capture cancels it and saves the given chord', () => {
  const { controller, calls, saveShortcut } = startCapture()
  const persist = { slot: 'dictation', shortcut: CHORD } as const
  controller.dispatch({ type: 'direct_save_requested', persist, shortcutSignature: 'shown' })
  // finishCancel has not been called here, which shows that a direct save does not wait for the
  // cancel to return.
  expect(calls).toEqual(['capture dictation', 'cancel', 'focus'])
  expect(saveShortcut.mock.calls).toEqual([[persist]])
})

test.each([{ type: 'unmounted' }, { type: 'readiness_changed', isCaptureReady: false }] as const)(
  '$type cancels the capture, and its late chord is not saved',
  async (action) => {
    const { controller, core, calls, saveShortcut } = startCapture()
    controller.dispatch(action)
    // The core still delivers a chord after the cancel, and the reducer has to drop it.
    core.reply(CAPTURED)
    await settle()
    expect(calls.at(-1)).toBe('cancel')
    expect(saveShortcut).not.toHaveBeenCalled()
  },
)

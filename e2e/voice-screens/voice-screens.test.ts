import { afterAll, beforeAll, expect, test } from 'vitest'
import { pcmToWav } from '#shared/audio/wav'
import type { VoiceInputHistoryEntry } from '#shared/voice-input-domain/history-entry'
import type { VoiceInputState } from '#shared/voice-input-domain/session-state'
import { DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT } from '#shared/voice-input-domain/voice-input-settings'
import type { FakeAnswers, FakeCore } from '../lib/fake-bridge'
import { type ScreenBrowser, startScreenBrowser } from '../lib/screen-browser'
import { createPresenter } from './presented-snapshots'

async function commandsOf(core: FakeCore) {
  return (await core.calls('voiceInput.command')).map(([command]) => command)
}

/** Waits until the page has sent a command with these fields. */
function expectCommand(core: FakeCore, command: Record<string, unknown>) {
  return expect.poll(() => commandsOf(core), { timeout: 10_000 }).toContainEqual(expect.objectContaining(command))
}

let browser: ScreenBrowser

beforeAll(async () => {
  browser = await startScreenBrowser()
})
afterAll(() => browser?.close())

const HUD = { viewport: { width: 680, height: 152 } }
const POPUP = { viewport: { width: 416, height: 240 } }

const microphone = { source: 'microphone' } as const
const plan = { initialLevel: 1, dictationLevel: 1 } as const
const idle: Partial<VoiceInputState> = { sessionId: null, session: { kind: 'idle' } }
const holding: Partial<VoiceInputState> = {
  session: { kind: 'recording_hold', startedAtMs: 0, hasToggledMode: false },
}
const failed: Partial<VoiceInputState> = {
  session: {
    kind: 'retryable_error',
    entryId: 'entry-1',
    failure: { reason: 'network' },
    attemptCount: 1,
    input: microphone,
    plan,
  },
}
const card: Partial<VoiceInputState> = {
  session: {
    kind: 'recoverable_result',
    result: { kind: 'dictation', body: 'Go forward ten meters.' },
    reason: 'not-delivered',
    placement: { status: 'ready', anchor: null, sourceRect: null },
  },
}
const handoff: Partial<VoiceInputState> = {
  ...idle,
  toast: {
    kind: 'compose_unsupported',
    id: 1,
    icon: 'info',
    durationMs: 5000,
    activationShortcut: { keys: ['fn'] },
    handoff: {
      sessionId: 'session-1',
      instruction: 'Buy tea',
      selectedText: '',
      slot: 'dictation',
      shortcutArmed: false,
    },
  },
}

test('the capsule reports when it is rendered, where it is clickable, and when it has gone', async () => {
  // With reduced motion everything appears in its final position.
  const { page, core } = await browser.open('/voice-input-hud', { ...HUD, reducedMotion: 'reduce' })
  const present = createPresenter()
  await page.locator('[data-surface="hud"]').waitFor({ state: 'attached' })

  await core.push('voiceInput.onSnapshot', present(holding))
  const none = { cancel: null, retry: null, toast: null }
  await expectCommand(core, { type: 'presentation_ready', surface: 'hud', version: 1 })
  await expectCommand(core, { type: 'set_hud_hit_regions', version: 1, regions: none })

  await core.push('voiceInput.onSnapshot', present(failed))
  const retry = page.getByRole('button', { name: 'Retry' })
  const [retryBox, closeBox] = [
    await retry.boundingBox(),
    await page.getByRole('button', { name: 'Close' }).boundingBox(),
  ]
  // The text beside the buttons gives them a fraction of a pixel, which the layout's own figures leave out.
  const padded = (box: typeof retryBox) =>
    box && { x: expect.closeTo(box.x - 8, -1), y: box.y - 8, width: box.width + 16, height: box.height + 16 }
  await expectCommand(core, {
    type: 'set_hud_hit_regions',
    version: 1,
    regions: { cancel: padded(closeBox), retry: padded(retryBox), toast: null },
  })
  await retry.click()
  await expectCommand(core, { type: 'set_hud_interactive', version: 1, interactive: true })
  await expectCommand(core, { type: 'hud_retry_click', version: 1 })

  await core.push('voiceInput.onSnapshot', present(idle))
  await expectCommand(core, { type: 'presentation_exited', surface: 'hud', version: 2 })
  const commands = await commandsOf(core)
  expect(commands.findLast(({ type }) => type === 'set_hud_hit_regions')).toMatchObject({ version: 1, regions: none })
  expect(commands.findLast(({ type }) => type === 'set_hud_interactive')).toMatchObject({
    version: 1,
    interactive: false,
  })
  expect(await page.locator('[data-slot="capsule-shell"]').count()).toBe(0)
})

test('an offer in the capsule is accepted by a click, or declined with Escape', async () => {
  const { page, core } = await browser.open('/voice-input-hud', HUD)
  await page.locator('[data-surface="hud"]').waitFor({ state: 'attached' })
  await core.push('voiceInput.onSnapshot', createPresenter()(handoff))
  const offer = page.getByRole('button', { name: 'Ask in chat' })
  await offer.focus()
  await page.keyboard.press('Escape')
  await expectCommand(core, { type: 'dismiss_toast', version: 1 })
  await offer.click()
  await expectCommand(core, { type: 'confirm_unsupported_handoff', version: 1, sessionId: 'session-1' })
  expect(await offer.evaluate((button) => button === document.activeElement)).toBe(false)
})

test('the result card is measured before it is seen, and is copied and closed', async () => {
  const { page, core } = await browser.open('/voice-input-popup', POPUP)
  const present = createPresenter()
  await page.locator('[data-surface="popup"]').waitFor({ state: 'attached' })

  await core.push('voiceInput.onSnapshot', present(card, { revealed: false }))
  await expectCommand(core, {
    type: 'set_popup_card_bounds',
    version: 1,
    bounds: expect.objectContaining({ x: 48, width: 320 }),
  })
  await expectCommand(core, { type: 'presentation_ready', surface: 'popup', version: 1 })
  const dialog = page.getByRole('dialog', { name: 'Your dictation' })
  expect(await dialog.evaluate((element) => getComputedStyle(element).opacity)).toBe('0')

  await core.push('voiceInput.onSnapshot', present(card))
  // Chromium reports this by itself for a stale pointer position, which must not keep the card open.
  await dialog.dispatchEvent('pointerover')
  expect(await core.calls('voiceInput.command')).not.toContainEqual([expect.objectContaining({ type: 'hover_result' })])
  await page.getByRole('button', { name: 'Copy' }).click()
  await page.getByRole('button', { name: 'Copied' }).waitFor()
  expect(await core.calls('voiceInput.copyResult')).toEqual([[1]])
  await expectCommand(core, { type: 'hover_result', version: 1, hovering: true })

  await page.keyboard.press('Escape')
  await expectCommand(core, { type: 'dismiss_result', version: 1, reason: 'escape' })
  await core.push('voiceInput.onSnapshot', present(idle))
  await expectCommand(core, { type: 'presentation_exited', surface: 'popup', version: 2 })
})

const REFUSAL = { success: false, error: { code: 'INTERNAL_ERROR', message: 'Not ready', retryable: true } } as const

function historyOf(count: number, failedTake: Partial<VoiceInputHistoryEntry> = {}): FakeAnswers {
  const entries = Array.from({ length: count }, (_, index) => ({
    id: `entry-${index}`,
    timestamp: Date.now() - index * 1000,
    type: 'transcription' as const,
    transcribedText: `Dictation ${index}`,
    persisted: true,
    ...(index === 0 && { outcome: 'transcription_failed' as const, ...failedTake }),
  }))
  return {
    'auth.get': { success: true, data: 'dev-anna' },
    'voiceInput.getSettings': { success: true, data: DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT },
    'voiceInput.getDiagnostics': REFUSAL,
    'voiceInput.getHistory': { success: true, data: { entries, revision: 1, persistence: { state: 'saved' } } },
    'voiceInput.getHistoryAudio': { success: true, data: { bytes: new Uint8Array(), mimeType: 'audio/wav' } },
    'voiceInput.retryHistoryEntry': { success: true, data: { status: 'failed', failure: { reason: 'timeout' } } },
  }
}

test('renders only the visible ones of a thousand entries', async () => {
  const { page, core } = await browser.open('/voice-keyboard', { answers: historyOf(1000) })
  const entries = page.getByRole('article')
  await entries.first().getByRole('button', { name: 'Transcribe again' }).click()
  await page.getByText('The transcription took too long.').waitFor()

  await page.locator('[data-slot="scroll-area-viewport"]').evaluate(async (viewport) => {
    // Row heights are measured while scrolling, so the end moves again.
    while (viewport.scrollTop + viewport.clientHeight < viewport.scrollHeight - 1) {
      viewport.scrollTop = viewport.scrollHeight
      await new Promise(requestAnimationFrame)
    }
  })
  const last = entries.filter({ hasText: 'Dictation 999' })
  await last.hover()
  expect(await entries.count()).toBeLessThan(40)
  await last.getByRole('button', { name: 'Copy' }).click()
  await expectCommand(core, { type: 'copy_text', text: 'Dictation 999' })
  await last.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  expect(await core.calls('voiceInput.deleteHistory')).toEqual([['entry-999']])
  expect(await core.calls('permissionAccess.open')).toEqual([])
})

test('dictations that are selected and scrolled away are copied, too', async () => {
  const { page } = await browser.open('/voice-keyboard', { answers: historyOf(200) })
  await page.getByText('Dictation 1', { exact: true }).click({ position: { x: 1, y: 5 } })
  await page.getByText('Dictation 1', { exact: true }).hover()
  await page.mouse.wheel(0, 4000)
  await page.getByText('Dictation 40', { exact: true }).click({ modifiers: ['Shift'] })
  await expect.poll(() => page.evaluate(() => String(getSelection()).match(/Dictation \d+/g)?.length)).toBe(40)
})

test('scrolling an entry out of view neither stops its recording nor folds its text', async () => {
  const wav = pcmToWav(new Uint8Array(32_000 * 60))
  const failedTake = {
    selectedText: 'A long selection. '.repeat(40),
    audioAsset: { id: 'a', format: 'wav', durationMs: 60_000, byteSize: wav.length, source: 'microphone' },
  } as const
  const { page } = await browser.open('/voice-keyboard', { answers: historyOf(200, failedTake) })
  // Bytes cannot travel with the answers, so the recording comes from a URL.
  await page.route('**/take.wav', (route) => route.fulfill({ body: Buffer.from(wav), contentType: 'audio/wav' }))
  await page.evaluate(() => {
    URL.createObjectURL = () => '/take.wav'
  })
  const showLess = page.getByRole('button', { name: 'Show less' })
  await page.getByRole('button', { name: 'Show more' }).click()
  await showLess.hover()
  await page.mouse.wheel(0, 8000)
  await showLess.waitFor({ state: 'detached' })
  await page.mouse.wheel(0, -20_000)
  await showLess.waitFor()

  await page.getByRole('button', { name: 'Play recording' }).click()
  const pause = page.getByRole('button', { name: 'Pause' })
  await expect.poll(() => pause.evaluate((button) => button === document.activeElement)).toBe(true)
  await page.mouse.wheel(0, 8000)
  await page.getByText('Dictation 1', { exact: true }).waitFor({ state: 'detached' })
  await pause.waitFor({ state: 'attached' })
})

test('a voice keyboard that is off says so beside its keys', async () => {
  const off = { success: true, data: { ...DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT, enabled: false } } as const
  const { page, core } = await browser.open('/voice-keyboard', {
    answers: { ...historyOf(1), 'voiceInput.getSettings': off },
  })
  await page.getByText('The voice keyboard is off.').waitFor()
  await core.push('voiceInput.onSettingsChanged', { ...off.data, enabled: true })
  await page.getByText('The voice keyboard is off.').waitFor({ state: 'detached' })
})

test('an empty history leads to the guide, once', async () => {
  const { page, core } = await browser.open('/voice-keyboard', { answers: historyOf(0) })
  await page.getByRole('button', { name: 'Show me how' }).waitFor()
  // The history is on this machine, and is read without a network, too.
  await page.waitForFunction(() => performance.getEntriesByName('workspace:screens-loaded').length > 0)
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await core.push('voiceInput.onSnapshot', createPresenter()(idle, { historyRevision: 2 }))
  await expect.poll(async () => (await core.calls('voiceInput.getHistory')).length).toBe(2)
  expect(await core.calls('permissionAccess.open')).toEqual([['voice-keyboard']])
})

test('a page that the core gives no data says so, and can be tried again', async () => {
  const { page, core } = await browser.open('/voice-keyboard', { answers: { 'auth.get': REFUSAL } })
  const asked = async () => (await core.calls('auth.get')).length
  await page.getByText('The request failed. Try again.').waitFor()
  const before = await asked()
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.poll(asked).toBeGreaterThan(before)
})

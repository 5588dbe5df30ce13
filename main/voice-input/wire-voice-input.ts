/*
 * Ties voice input to the life of the application: channels are registered immediately, the
 * implementation is imported after the first frame, and quitting ends it in stages. `system` is
 * the shared state that the rest consults, null before loading and again on quit. Page requests
 * wait on `loaded`, while helper restarts asked for too early are collected and replayed after
 * bootstrap. On quit, the answer from `confirmQuit` decides whether `finalize` may end during a
 * ring flash.
 */
import { app, dialog } from 'electron'
import type { AuthStore } from '#main/auth/auth-store'
import { sendToWindow } from '#main/ipc/push'
import type { Core, QuitTarget } from '#main/lib/core'
import type { VoiceInputHelperName } from '#main/permission/registry'
import type { DesktopPermissions } from '#main/permission/wire-permission'
import type { Preferences } from '#main/preferences/wire-preferences'
import type { Windows } from '#main/windows/wire-windows'
import { createDeferred } from '#shared/async/deferred'
import { platformChannels } from '#shared/ipc/channels'
import { isNotificationNavigateTarget } from '#shared/ipc/notification-target'
import { isRingDomainError } from '#shared/ring-domain/ring-errors'
import type { RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import type { DesktopVoiceInput } from './lasting-services'
import { registerVoiceInputIpcHandlers } from './voice-input-ipc'
import type { VoiceInputSystem } from './voice-input-switch'

/**
 * Used both for a load overtaken by quitting and for page requests that arrive or are still
 * waiting then.
 */
const SHUTTING_DOWN = 'Voice input system is shutting down.'

export interface VoiceInputOptions {
  readonly preferences: Preferences
  readonly authStore: AuthStore
  readonly permissions: DesktopPermissions
  readonly windows: Windows
}

type AvailabilityListener = (surface: 'result' | 'chat', available: boolean) => void

export interface VoiceInput {
  /** Null until voice input has loaded, and again once the application quits. */
  getSystem(): VoiceInputSystem | null
  /** Tells when a result that can take the keyboard, or the receipt of a chat question, appears or goes. */
  onAvailabilityChanged(listener: AvailabilityListener): void
  onRingSnapshot(listener: (snapshot: RingFleetSnapshot) => void): void
  /** For the tray. The outcome shows in the next ring snapshot. */
  connectRing(ringId: string): void
}

/** Registers voice input's channels at once. Its code loads after the first frame; earlier requests wait for it. */
export function wireVoiceInput(
  core: Core,
  { preferences, authStore, permissions, windows }: VoiceInputOptions,
): VoiceInput {
  const { log, isQuitting } = core
  // Settled once with the outcome of `load`. If loading fails, waiting requests and later ones
  // reject with that same error.
  const loaded = createDeferred<DesktopVoiceInput>()
  // A set, so a helper named several times before loading is restarted once.
  const pendingRestarts = new Set<VoiceInputHelperName>()
  // Listeners are only ever added, so they should live as long as the application. They can
  // register before loading, because the arrays are read when an event arrives.
  const availabilityListeners: AvailabilityListener[] = []
  const ringListeners: ((snapshot: RingFleetSnapshot) => void)[] = []
  let system: VoiceInputSystem | null = null
  // Written by `confirmQuit` and read by `finalize`; true only if the user chose to leave during a
  // flash.
  let mayCutFlash = false

  const announce = (surface: 'result' | 'chat') => (available: boolean) => {
    for (const listener of availabilityListeners) listener(surface, available)
  }

  function openMainChat(sessionId?: string): void {
    // The user is in another program, which focusing a window alone does not replace.
    app.focus({ steal: true })
    // Not awaited, so callers return at once and a failure ends up in the log.
    showChat(sessionId).catch((error: unknown) =>
      log.error('desktop', 'Main window could not be created', { error: String(error) }),
    )
  }

  async function showChat(sessionId: string | undefined): Promise<void> {
    // The same check serves both the route and the navigation message. An id it refuses leads to a
    // new chat.
    const target = { kind: 'agent-session', sessionId }
    const isKnown = isNotificationNavigateTarget(target)
    // A new window starts on the chat instead of showing another page first.
    if (windows.manager.getMain() === null) {
      await windows.manager.createMainWindow(isKnown ? `/ai/${sessionId}` : '/ai')
      return
    }
    const window = await windows.activateMainWindow()
    if (isKnown) sendToWindow(window, platformChannels.notification.navigate, target)
    else sendToWindow(window, platformChannels.tray.navigate, 'new-chat')
  }

  async function load(): Promise<DesktopVoiceInput> {
    const { createDesktopVoiceInput } = await import('./lasting-services')
    // Quitting may have begun during the import. Creating nothing then leaves nothing for
    // `finalize` to end.
    if (isQuitting()) throw new Error(SHUTTING_DOWN)
    const created = createDesktopVoiceInput(core, {
      labsFeatures: preferences.labsFeatures,
      getClientMeta: preferences.getClientMeta,
      getLocale: () => preferences.locale.getSnapshot().locale,
      authStore,
      permissions,
      openMainChat,
      onRingSnapshot(snapshot) {
        for (const listener of ringListeners) listener(snapshot)
      },
      onResultAvailabilityChanged: announce('result'),
      onChatReceiptAvailabilityChanged: announce('chat'),
    })
    // Must be set before `loaded` resolves, because `whenLoaded` treats a null `system` as
    // shutting down.
    system = created.system
    return created
  }

  async function bootstrap(created: VoiceInputSystem): Promise<void> {
    try {
      await created.bootstrap()
    } finally {
      // A listener that has just been started knows the permission already.
      if (created.isRunning()) pendingRestarts.delete('fn-listener')
      // Also reached when bootstrap fails, so requested restarts are not lost. If `fn-listener`
      // and another helper are pending and the system is running, only the other one is restarted.
      if (pendingRestarts.size > 0) created.restartHelpers([...pendingRestarts])
      pendingRestarts.clear()
    }
  }

  async function connectRing(ringId: string): Promise<void> {
    try {
      await system?.executeRingCommand({ type: 'reconnect_ring', ringId })
    } catch (error) {
      // The log gets a hash and never the ring id itself.
      const { hashOptionalRingDeviceId } = await import('./ring/telemetry/ring-id-hash')
      const errorCode = isRingDomainError(error) ? error.code : null
      log.warn('voice-input', 'Tray ring connect failed', { ringIdHash: hashOptionalRingDeviceId(ringId), errorCode })
    }
  }

  async function confirmQuit(): Promise<boolean> {
    // Cleared for each question, so consent from an earlier, abandoned quit does not carry over.
    mayCutFlash = false
    if (!system?.isFlashingRing()) return true
    const { RING_FLASH_TEXTS } = await import('./ring-flash-texts')
    const { message, detail, stay, leave } = RING_FLASH_TEXTS[preferences.locale.getSnapshot().locale]
    // Button 0 stays and button 1 leaves. Default and cancel are both 0, so dismissing the box
    // keeps the application open and the flash running.
    const box = { message, detail, buttons: [stay, leave], defaultId: 0, cancelId: 0, noLink: true }
    // Only a box on a window leaves the core running on macOS.
    const { response } = await dialog.showMessageBox(await windows.activateMainWindow(), { type: 'warning', ...box })
    mayCutFlash = response === 1
    return mayCutFlash
  }

  async function finalize(target: QuitTarget): Promise<void> {
    // Kept locally because `system` is cleared below on a quit, which turns new requests away
    // while this object finishes. The wait for a flash is skipped only on a quit the user agreed
    // to; an update or relaunch waits even after consent.
    const ending = system
    if (ending === null) return
    if (target === 'quit') system = null
    // An update can fail to install, and voice input then starts again.
    const { cleanup, history } = await (target === 'quit' ? ending.destroy() : ending.stop())
    // An update or a relaunch does not ask, and a flash may have begun after the question.
    if (ending.isFlashingRing() && !(mayCutFlash && target === 'quit')) await ending.whenRingSettled()
    if (cleanup === 'completed' && history.state !== 'timed-out') return
    log.warn('voice-input', 'Shutdown wait incomplete', { cleanup, history: history.state })
  }

  const warn = (message: string) => (error: unknown) => log.warn('voice-input', message, { error: String(error) })

  registerVoiceInputIpcHandlers({
    ipc: core.ipc,
    reporter: core.reporter,
    async whenLoaded() {
      const voiceInput = await loaded.promise
      // Checked again after the wait, since quitting may have begun while the request was held.
      if (isQuitting() || system === null) throw new Error(SHUTTING_DOWN)
      return voiceInput
    },
  })
  preferences.labsFeatures.subscribe(() => system?.syncLabsFeatures())
  permissions.onHelperRestart((names) => {
    if (system !== null) system.restartHelpers(names)
    else for (const name of names) pendingRestarts.add(name)
  })
  core.afterFirstFrame('voice-input', async () => {
    load().then(loaded.resolve, loaded.reject)
    try {
      await bootstrap((await loaded.promise).system)
    } catch (error) {
      // A load that stops because of quitting rejects on purpose; any other failure is passed on.
      if (!isQuitting()) throw error
    }
  })
  core.onQuit({
    confirm: confirmQuit,
    finalize,
    // Works because `finalize` clears `system` only for a real quit. Bootstrap reads the settings
    // again, so voice input that is switched off stays off.
    recover: () => system?.bootstrap().catch(warn('Recovery after cancelled update failed')),
    onQuitting() {
      // Does nothing if `finalize` has already cleared `system` for a quit. The destroy is started
      // but not awaited.
      system?.destroy().catch(warn('Final shutdown failed'))
      system = null
    },
  })

  return {
    // Returns the value of the moment, so callers should ask again instead of keeping the result.
    getSystem: () => system,
    onAvailabilityChanged: (listener) => void availabilityListeners.push(listener),
    onRingSnapshot: (listener) => void ringListeners.push(listener),
    connectRing: (ringId) => void connectRing(ringId),
  }
}

import type { IpcServer } from '#main/ipc/ipc-server'
import type { DesktopReporter } from '#main/lib/reporter'
import { platformChannels } from '#shared/ipc/channels'
import type { IpcError } from '#shared/ipc/reply'
import { CAPTURE_FAILED, VOICE_INPUT_ERROR } from '#shared/ipc/voice-input'
import { toRingCommandFailure } from '#shared/ring-domain/ring-command'
import { isShortcutCaptureError, ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import type { DesktopVoiceInput } from './lasting-services'
import { isVoiceInputShortcutValidationError } from './settings/shortcut-patch'

export interface VoiceInputIpcOptions {
  readonly ipc: IpcServer
  readonly reporter: DesktopReporter
  /** Resolves once voice input has loaded; rejects when it could not, or is shutting down. */
  whenLoaded(): Promise<DesktopVoiceInput>
}

function describeFailure(cause: unknown): IpcError {
  const message = cause instanceof Error ? cause.message : 'Voice input request failed'
  if (isShortcutCaptureError(cause)) {
    return { code: cause.code, message, retryable: cause.code === 'listener_not_ready' }
  }
  if (isVoiceInputShortcutValidationError(cause)) return { code: cause.code, message, retryable: false }
  return { code: message === CAPTURE_FAILED ? CAPTURE_FAILED : VOICE_INPUT_ERROR, message, retryable: false }
}

/** Registers voice input's IPC handlers. Its errors are passed on unchanged: pages have a text for each. */
export function registerVoiceInputIpcHandlers(options: VoiceInputIpcOptions): void {
  const { ipc, whenLoaded } = options
  const { createIpcHandler, createSenderIpcHandler } = ipc.withErrorCodes(describeFailure)
  const getSystem = async () => (await whenLoaded()).system
  const channels = platformChannels.voiceInput

  /** A page that listens for keys has no use for a failure that it cannot explain. */
  async function listenForKeys<Result>(operation: string, run: () => Result): Promise<Awaited<Result>> {
    try {
      return await run()
    } catch (error) {
      if (isShortcutCaptureError(error)) throw error
      options.reporter.reportDesktopError(error, { kind: 'ipc', key: ['voiceInput', operation] })
      throw new ShortcutCaptureError('capture_failed')
    }
  }

  createSenderIpcHandler(channels.command, async (page, command) => {
    switch (command.type) {
      case 'copy_text':
        await (await getSystem()).copyText(command.text)
        break
      case 'retry_hotkey_listener':
        ;(await getSystem()).retryHotkeyListener()
        break
      case 'set_guide_raw_dictation':
        ;(await getSystem()).setGuideRawDictation(page, command.active)
        break
      case 'sentence_polish_status': {
        const { sessionId, status, polishedText } = command
        const isKnown = (await whenLoaded()).notifySentencePolishStatus(sessionId, { status, polishedText })
        if (!isKnown) throw new Error('Invalid sentence polish session id')
        break
      }
      default:
        ;(await getSystem()).dispatchCommand(command)
    }
  })
  createIpcHandler(channels.copyResult, async (version) => (await getSystem()).copyResult(version))
  createIpcHandler(channels.getDiagnostics, async () => (await getSystem()).getDiagnostics())

  createIpcHandler(channels.getSettings, async () => (await getSystem()).getSettings())
  createIpcHandler(channels.updateSettings, async (patch) => (await getSystem()).updateSettings(patch))
  createSenderIpcHandler(channels.captureActivationShortcut, (page, slot, captureOptions) =>
    listenForKeys('captureActivationShortcut', async () =>
      (await getSystem()).captureActivationShortcut(page, slot, captureOptions),
    ),
  )
  createIpcHandler(channels.cancelActivationShortcutCapture, async () =>
    (await getSystem()).cancelActivationShortcutCapture(),
  )
  createSenderIpcHandler(channels.startShortcutProbe, (page) =>
    listenForKeys('startShortcutProbe', async () => (await getSystem()).startShortcutProbe(page)),
  )
  createIpcHandler(channels.stopShortcutProbe, async () => (await getSystem()).stopShortcutProbe())

  createIpcHandler(channels.getHistory, async () => (await getSystem()).getHistory())
  createIpcHandler(channels.getHistoryAudio, async (id) => (await getSystem()).getHistoryAudio(id))
  createIpcHandler(channels.retryHistoryEntry, async (id) => (await getSystem()).retryHistoryEntry(id))
  createIpcHandler(channels.deleteHistory, async (id) => (await getSystem()).deleteHistory(id))
  createIpcHandler(channels.clearHistory, async () => (await getSystem()).clearHistory())

  createIpcHandler(channels.getRingSnapshot, async () => (await getSystem()).getRingSnapshot())
  ipc.createBareIpcHandler(
    channels.executeRingCommand,
    (_, command) =>
      getSystem()
        .then((system) => system.executeRingCommand(command))
        .catch((error: unknown) => toRingCommandFailure(command.type, error)),
    () => ({ ok: false, code: 'RING_INVALID_COMMAND' }),
  )
}

import type { IpcMain } from 'electron'
import type { DesktopReporter } from '#main/diagnostics/desktop-reporter'
import type { MainLogger } from '#main/diagnostics/logger'
import { createIpcServer } from '#main/ipc/ipc-server'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import { platformChannels } from '#shared/ipc/channels'
import type { IpcError } from '#shared/ipc/reply'
import { CAPTURE_FAILED, type RingCommandResult, VOICE_INPUT_ERROR } from '#shared/ipc/voice-input'
import { isShortcutCaptureError, ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import { isVoiceInputShortcutValidationError } from './settings/shortcut-patch'
import type { SpeechServices } from './speech/speech-services'
import type { VoiceInputSystem } from './voice-input-system'

export interface VoiceInputIpcOptions {
  readonly ipcMain: Pick<IpcMain, 'handle' | 'on'>
  readonly senders: SenderPolicy
  readonly log: MainLogger
  readonly reporter: DesktopReporter
  readonly notifySentencePolishStatus: SpeechServices['notifySentencePolishStatus']
  /** Throws while there is no system that could answer. */
  getSystem(): VoiceInputSystem
}

function describeFailure(cause: unknown): IpcError {
  const message = cause instanceof Error ? cause.message : 'Voice input request failed'
  if (isShortcutCaptureError(cause)) {
    return { code: cause.code, message, retryable: cause.code === 'listener_not_ready' }
  }
  if (isVoiceInputShortcutValidationError(cause)) return { code: cause.code, message, retryable: false }
  return { code: message === CAPTURE_FAILED ? CAPTURE_FAILED : VOICE_INPUT_ERROR, message, retryable: false }
}

/** Registers what voice input answers to pages. Its failures are told as they are: pages have words for each of them. */
export function registerVoiceInputIpcHandlers(options: VoiceInputIpcOptions): void {
  const { getSystem, ipcMain, senders } = options
  const { createIpcHandler, createSenderIpcHandler } = createIpcServer({ ...options, describeFailure })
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
        await getSystem().copyText(command.text)
        break
      case 'retry_hotkey_listener':
        getSystem().retryHotkeyListener()
        break
      case 'set_guide_raw_dictation':
        getSystem().setGuideRawDictation(page, command.active)
        break
      case 'sentence_polish_status': {
        const { sessionId, status, polishedText } = command
        const isKnown = options.notifySentencePolishStatus(sessionId, { status, polishedText })
        if (!isKnown) throw new Error('Invalid sentence polish session id')
        break
      }
      default:
        getSystem().dispatchCommand(command)
    }
  })
  createIpcHandler(channels.copyResult, (version) => getSystem().copyResult(version))
  createIpcHandler(channels.getDiagnostics, () => getSystem().getDiagnostics())

  createIpcHandler(channels.getSettings, () => getSystem().getSettings())
  createIpcHandler(channels.updateSettings, (patch) => getSystem().updateSettings(patch))
  createSenderIpcHandler(channels.captureActivationShortcut, (page, slot, captureOptions) =>
    listenForKeys('captureActivationShortcut', () => getSystem().captureActivationShortcut(page, slot, captureOptions)),
  )
  createIpcHandler(channels.cancelActivationShortcutCapture, () => getSystem().cancelActivationShortcutCapture())
  createSenderIpcHandler(channels.startShortcutProbe, (page) =>
    listenForKeys('startShortcutProbe', () => getSystem().startShortcutProbe(page)),
  )
  createIpcHandler(channels.stopShortcutProbe, () => getSystem().stopShortcutProbe())

  createIpcHandler(channels.getHistory, () => getSystem().getHistory())
  createIpcHandler(channels.getHistoryAudio, (id) => getSystem().getHistoryAudio(id))
  createIpcHandler(channels.retryHistoryEntry, (id) => getSystem().retryHistoryEntry(id))
  createIpcHandler(channels.deleteHistory, (id) => getSystem().deleteHistory(id))
  createIpcHandler(channels.clearHistory, () => getSystem().clearHistory())

  createIpcHandler(channels.getRingSnapshot, () => getSystem().getRingSnapshot())
  // A ring command has a way of its own to tell a failure, and answers without the envelope.
  ipcMain.handle(channels.executeRingCommand, (event): RingCommandResult => {
    if (!senders.isTrusted(event)) return { ok: false, code: 'RING_INVALID_COMMAND' }
    return { ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' }
  })
}

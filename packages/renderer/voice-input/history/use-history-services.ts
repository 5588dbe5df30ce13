import { useEffect, useMemo, useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { voiceHistoryDeleteFailed } from '#renderer/messages/voice-input-history'
import { voiceToastCopyFailed } from '#renderer/messages/voice-input-toasts'
import { toastApi } from '#renderer/ui/toast-api'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { IpcReply } from '#shared/ipc/reply'
import { entryCopyText } from './entry-labels'
import { createHistoryRetries } from './history-retries'
import type { HistoryEntryCallbacks } from './voice-history-entry-card'

type VoiceInputBridge = DesktopBridge['voiceInput']

/** Returns whether the core has done it. A failure is shown and reported. */
async function succeeds(
  request: Promise<IpcReply<unknown>>,
  action: string,
  failureText: () => string,
): Promise<boolean> {
  try {
    unwrapIpcResult(await request)
    return true
  } catch (error) {
    reportActionFailure(error, action)
    toastApi.error(failureText())
    return false
  }
}

/** What the page does with entries. It lives and ends with the page. */
export function useHistoryServices(voiceInput: VoiceInputBridge) {
  const [retries] = useState(() =>
    createHistoryRetries(async (id) => unwrapIpcResult(await voiceInput.retryHistoryEntry(id))),
  )
  useEffect(() => retries.dispose, [retries])

  const callbacks = useMemo<HistoryEntryCallbacks>(
    () => ({
      onCopy: (entry) =>
        succeeds(
          voiceInput.command({ type: 'copy_text', text: entryCopyText(entry) }),
          'voice-history-copy',
          voiceToastCopyFailed,
        ),
      onRetry: ({ id }) => void retries.retry(id),
      onDelete: ({ id }) =>
        void succeeds(voiceInput.deleteHistory(id), 'voice-history-delete', voiceHistoryDeleteFailed),
    }),
    [voiceInput, retries],
  )
  return {
    callbacks,
    retries: useStore(retries.store),
    clear: () => void succeeds(voiceInput.clearHistory(), 'voice-history-clear', voiceHistoryDeleteFailed),
  }
}

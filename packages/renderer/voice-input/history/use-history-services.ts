import { useEffect, useMemo, useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { voiceHistoryDeleteFailed } from '#renderer/messages/voice-input-history'
import { voiceToastCopyFailed } from '#renderer/messages/voice-input-toasts'
import { toastApi } from '#renderer/ui/toast-api'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { IpcReply } from '#shared/ipc/reply'
import { entryCopyText } from './entry-labels'
import { createHistoryPlayer } from './history-player'
import { createHistoryRetries } from './history-retries'
import type { HistoryEntryCallbacks } from './voice-history-entry-card'

type VoiceInputBridge = DesktopBridge['voiceInput']

/** Returns whether the core has done it, and tells the user if not. */
async function succeeds(request: Promise<IpcReply<unknown>>, failureText: () => string): Promise<boolean> {
  const isDone = await request.then(
    ({ success }) => success,
    () => false,
  )
  if (!isDone) toastApi.error(failureText())
  return isDone
}

/** What the page does with entries. It lives and ends with the page. */
export function useHistoryServices(voiceInput: VoiceInputBridge) {
  const [retries] = useState(() =>
    createHistoryRetries(async (id) => unwrapIpcResult(await voiceInput.retryHistoryEntry(id))),
  )
  const [player] = useState(() =>
    createHistoryPlayer(async (id) => unwrapIpcResult(await voiceInput.getHistoryAudio(id))),
  )
  useEffect(() => {
    return () => {
      retries.dispose()
      player.dispose()
    }
  }, [retries, player])

  const callbacks = useMemo<HistoryEntryCallbacks>(
    () => ({
      onCopy: (entry) =>
        succeeds(voiceInput.command({ type: 'copy_text', text: entryCopyText(entry) }), voiceToastCopyFailed),
      onRetry: ({ id }) => void retries.retry(id),
      onDelete: ({ id }) => void succeeds(voiceInput.deleteHistory(id), voiceHistoryDeleteFailed),
    }),
    [voiceInput, retries],
  )
  return {
    callbacks,
    player,
    retries: useStore(retries.store),
    clear: () => void succeeds(voiceInput.clearHistory(), voiceHistoryDeleteFailed),
  }
}

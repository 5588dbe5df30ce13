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
import { createHistoryPlayer } from './history-player'
import { createHistoryRetries } from './history-retries'
import type { HistoryEntry } from './history-rows'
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
export function useHistoryServices(voiceInput: VoiceInputBridge, entries: readonly HistoryEntry[] | undefined) {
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

  // A recording plays on while its row is out of view, but not once its entry is deleted or has a text.
  useEffect(() => {
    const { entryId } = player.store.get()
    if (entryId === null) return
    if (!entries?.some(({ id, outcome }) => id === entryId && outcome === 'transcription_failed')) player.stop(entryId)
  }, [entries, player])

  const callbacks = useMemo<HistoryEntryCallbacks>(
    () => ({
      onCopy: (entry) =>
        succeeds(
          voiceInput.command({ type: 'copy_text', text: entryCopyText(entry) }),
          'voice-history-copy',
          voiceToastCopyFailed,
        ),
      onRetry({ id }) {
        player.stop(id)
        void retries.retry(id)
      },
      onDelete: ({ id }) =>
        void succeeds(voiceInput.deleteHistory(id), 'voice-history-delete', voiceHistoryDeleteFailed),
    }),
    [voiceInput, retries, player],
  )
  return {
    callbacks,
    player,
    retries: useStore(retries.store),
    clear: () => void succeeds(voiceInput.clearHistory(), 'voice-history-clear', voiceHistoryDeleteFailed),
  }
}

import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { useVoiceInputSnapshot } from '../snapshot/voice-input-snapshots'

function voiceHistoryQuery(bridge: DesktopBridge | null, revision: number) {
  return queryOptions({
    // With the revision in the key, a slow read of an older history cannot replace a newer one.
    queryKey: ['voice-input', 'history', revision],
    queryFn: async () => bridge && unwrapIpcResult(await bridge.voiceInput.getHistory()),
    placeholderData: keepPreviousData,
    gcTime: 0,
  })
}

/** The core's history, read again after each change. */
export function useVoiceHistory() {
  return useQuery(voiceHistoryQuery(getDesktopBridge(), useVoiceInputSnapshot().historyRevision))
}

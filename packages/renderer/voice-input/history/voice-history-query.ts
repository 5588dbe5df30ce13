import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'

export function voiceHistoryQuery(voiceInput: DesktopBridge['voiceInput'], revision: number) {
  return queryOptions({
    // With the revision in the key, a slow read of an older history cannot replace a newer one.
    queryKey: ['voice-input', 'history', revision],
    queryFn: async () => unwrapIpcResult(await voiceInput.getHistory()),
    placeholderData: keepPreviousData,
    gcTime: 0,
  })
}

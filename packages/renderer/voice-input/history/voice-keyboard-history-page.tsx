
import { AnimatePresence } from 'motion/react'
import { useEffect, useRef } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { voiceHistoryTitle } from '#renderer/messages/voice-input-history'
import { ScrollArea } from '#renderer/ui/scroll-area'
import { StageBadge } from '#renderer/ui/stage-badge'
import { SurfaceHeader, SurfaceHeaderActions, SurfaceHeaderTitle } from '#renderer/ui/surface-header'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { VoiceInputSecureInputBanner } from '../settings/secure-input-banner'
import { useVoiceInputSettings } from '../settings/voice-input-settings'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'
import { useVoiceInputSnapshot } from '../snapshot/voice-input-snapshots'
import { ClearHistoryButton } from './clear-history-button'
import { ShortcutHints } from './shortcut-hints'
import { useHistoryServices } from './use-history-services'
import { VoiceHistoryList } from './voice-history-list'
import { useVoiceHistory } from './voice-history-query'
import { FadingView, VoiceHistoryFailure, VoiceHistoryLoading, VoiceHistorySetUp } from './voice-history-views'

/** Opens the guide by itself, once while the page is open. */
function useGuideOnEmptyHistory(isEmpty: boolean, openGuide: () => void): void {
  const wasOpened = useRef(false)
  useEffect(() => {
    if (!isEmpty || wasOpened.current) return
    wasOpened.current = true
    openGuide()
  }, [isEmpty, openGuide])
}

function openGuide(): void {
  void getDesktopBridge()?.permissionAccess.open('voice-keyboard')
}

function HistoryPage({ voiceInput }: { voiceInput: DesktopBridge['voiceInput'] }) {
  const history = useVoiceHistory()
  const settings = useVoiceInputSettings()
  const { secureInput } = useVoiceInputListenerDiagnostics()
  const { callbacks, player, retries, clear } = useHistoryServices(voiceInput)
  const viewport = useRef<HTMLDivElement>(null)
  const entries = history.data?.entries
  const isEmpty = entries?.length === 0
  useGuideOnEmptyHistory(isEmpty, openGuide)

  return (
    <main className="flex min-h-0 flex-1 flex-col">
      <SurfaceHeader>
        <SurfaceHeaderTitle>{voiceHistoryTitle()}</SurfaceHeaderTitle>
        <StageBadge>Alpha</StageBadge>
        <SurfaceHeaderActions>
          {entries !== undefined && !isEmpty && <ClearHistoryButton onClear={clear} />}
        </SurfaceHeaderActions>
      </SurfaceHeader>
      <ScrollArea className="min-h-0 flex-1" viewportRef={viewport}>
        <div className="mx-auto max-w-215 px-4 pb-8">
          {history.isError && <VoiceHistoryFailure onReload={() => void history.refetch()} />}
          {history.isPending && <VoiceHistoryLoading />}
          <AnimatePresence initial={false} mode="wait">
            {isEmpty && (
              <FadingView key="set-up">
                <VoiceHistorySetUp onStartGuide={openGuide} />
              </FadingView>
            )}
            {entries !== undefined && !isEmpty && (
              <FadingView key="history">
                <ShortcutHints {...settings} />
                <VoiceInputSecureInputBanner active={settings.enabled && secureInput} className="mt-2" />
                <VoiceHistoryList
                  entries={entries}
                  retries={retries}
                  player={player}
                  callbacks={callbacks}
                  viewport={viewport}
                />
              </FadingView>
            )}
          </AnimatePresence>
        </div>
      </ScrollArea>
    </main>
  )
}

/** Everything that was dictated in the last seven days. In an ordinary browser there is no voice keyboard. */
export function VoiceKeyboardHistoryPage() {
  const voiceInput = getDesktopBridge()?.voiceInput
  return voiceInput === undefined ? null : <HistoryPage voiceInput={voiceInput} />
}

import { AnimatePresence } from 'motion/react'
import { useEffect, useRef, useState } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { useIsMacDesktop } from '#renderer/foundation/platform/platform-env'
import { ControlIconSliders } from '#renderer/icons/control-icons'
import { voiceHistoryTitle } from '#renderer/messages/voice-input-history'
import { voiceSettingsOpen } from '#renderer/messages/voice-input-settings'
import { usePermissionReading } from '#renderer/permission/permission-client'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { useSettingsDialog } from '#renderer/shell/settings-opener'
import { ScrollArea } from '#renderer/ui/scroll-area'
import { StageBadge } from '#renderer/ui/stage-badge'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderIconButton,
  SurfaceHeaderTitle,
} from '#renderer/ui/surface-header'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { VoiceInputSecureInputBanner } from '../settings/secure-input-banner'
import { useLoadedVoiceInputSettings, useVoiceInputSettings } from '../settings/voice-input-settings'
import { openVoiceGuide } from '../settings/voice-keyboard-actions'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'
import { KeysNotice } from './keys-notice'
import { ShortcutHints } from './shortcut-hints'
import { useHistoryServices } from './use-history-services'
import { VoiceHistoryList } from './voice-history-list'
import { useVoiceHistory } from './voice-history-query'
import {
  FadingView,
  VoiceHistoryFailure,
  VoiceHistoryLoading,
  VoiceHistorySetUp,
  VoiceHistoryUnsupported,
} from './voice-history-views'

/** Opens the guide for a user whose history is empty when the page opens, unless they have finished it before. */
function useGuideOnEmptyHistory(isEmpty: boolean, hasEntries: boolean): void {
  const isDue = useLoadedVoiceInputSettings()?.guideCompleted === false && isEmpty
  const isDecided = useRef(false)
  useEffect(() => {
    if (isDecided.current || !(isDue || hasEntries)) return
    isDecided.current = true
    if (isDue) openVoiceGuide()
  }, [isDue, hasEntries])
}

function HistoryHeader() {
  const { openDialog } = useSettingsDialog()
  return (
    <SurfaceHeader>
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderTitle>{voiceHistoryTitle()}</SurfaceHeaderTitle>
      <StageBadge>Alpha</StageBadge>
      <SurfaceHeaderActions>
        <SurfaceHeaderIconButton
          aria-label={voiceSettingsOpen()}
          data-tip={voiceSettingsOpen()}
          onClick={() => openDialog('voice-keyboard')}
        >
          <ControlIconSliders />
        </SurfaceHeaderIconButton>
      </SurfaceHeaderActions>
    </SurfaceHeader>
  )
}

function UnsupportedPage() {
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <HistoryHeader />
      <VoiceHistoryUnsupported />
    </div>
  )
}

function HistoryPage({ voiceInput }: { voiceInput: DesktopBridge['voiceInput'] }) {
  const history = useVoiceHistory()
  const settings = useVoiceInputSettings()
  const { secureInput } = useVoiceInputListenerDiagnostics()
  const entries = history.data?.entries
  const { callbacks, retries, clear } = useHistoryServices(voiceInput)
  const viewport = useRef<HTMLDivElement>(null)
  const persistence = history.data?.persistence
  const isUnread = history.isError || (persistence?.state === 'failed' && persistence.operation === 'read')
  const hasEntries = entries !== undefined && entries.length > 0
  const isEmpty = entries?.length === 0 && !isUnread
  useGuideOnEmptyHistory(isEmpty, hasEntries)
  const [hadEntries, setHadEntries] = useState(hasEntries)
  if (hasEntries && !hadEntries) setHadEntries(true)

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <HistoryHeader />
      <ScrollArea className="min-h-0 flex-1" viewportRef={viewport} scrollId="voice-history">
        <div className="mx-auto max-w-215 px-6 pt-1 pb-8">
          {isUnread && <VoiceHistoryFailure isAlone={!hasEntries} onReload={() => void history.refetch()} />}
          {history.isPending && <VoiceHistoryLoading />}
          <AnimatePresence initial={false} mode="wait">
            {isEmpty && (
              <FadingView key="set-up">
                <VoiceHistorySetUp
                  shortcut={settings.dictationShortcut}
                  onStartGuide={openVoiceGuide}
                  takesFocus={hadEntries}
                />
              </FadingView>
            )}
            {hasEntries && (
              <FadingView key="history">
                <ShortcutHints {...settings} />
                <KeysNotice />
                <VoiceInputSecureInputBanner active={settings.enabled && secureInput} className="mt-1 px-4 py-1.5" />
                <VoiceHistoryList
                  entries={entries}
                  retries={retries}
                  callbacks={callbacks}
                  isSaved={persistence?.state !== 'failed'}
                  onClear={clear}
                  viewport={viewport}
                />
              </FadingView>
            )}
          </AnimatePresence>
        </div>
      </ScrollArea>
    </div>
  )
}

/** Everything that was dictated in the last seven days. In an ordinary browser there is no voice keyboard. */
export function VoiceKeyboardHistoryPage() {
  const voiceInput = getDesktopBridge()?.voiceInput
  const isMac = useIsMacDesktop()
  // A run from source may have no key listener, and then no use for its permission.
  const isSupported = usePermissionReading('accessibility') !== 'unsupported' && isMac
  if (voiceInput === undefined) return null
  return isSupported ? <HistoryPage voiceInput={voiceInput} /> : <UnsupportedPage />
}

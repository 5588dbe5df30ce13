import { Suspense, useDeferredValue, useState } from 'react'
import { ErrorBoundary, type ErrorFallbackProps } from '#renderer/foundation/errors/error-boundary'
import { usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import { useServiceHas } from '#renderer/foundation/system-config'
import { useLocale } from '#renderer/messages/locale'
import { SettingsPanelContext } from '#renderer/shell/settings-parts/panel-context'
import { SettingsLoadErrorRow } from '#renderer/shell/settings-parts/rows'
import { SettingsCard, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { type SettingsSectionId, settingsSectionLabel } from '#renderer/shell/settings-parts/section-ids'
import { ScrollArea } from '#renderer/ui/scroll-area'
import { StageBadge } from '#renderer/ui/stage-badge'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderCloseButton,
  SurfaceHeaderTitle,
} from '#renderer/ui/surface-header'
import { useChannelBindings } from './channels/use-channel-bindings'
import { SETTINGS_SECTIONS } from './sections'
import { SettingsNavigation } from './settings-navigation'

/** Lets the window's URL decide which section is shown. */
interface SettingsWindowNavigation {
  readonly section: SettingsSectionId | undefined
  readonly onNavigate: (section: SettingsSectionId) => void
}

interface SettingsPanelProps {
  readonly onClose: () => void
  /** Set when the panel fills the settings window. */
  readonly variant?: 'window'
  readonly initialSection?: SettingsSectionId
  readonly ringFocusRequest?: number
  readonly windowNavigation?: SettingsWindowNavigation
}

function SectionFailure({ resetError }: ErrorFallbackProps) {
  return (
    <SettingsCard>
      <SettingsLoadErrorRow onRetry={resetError} />
    </SettingsCard>
  )
}

/** All settings, one section at a time. An absent or hidden section falls back to the first. */
export function SettingsPanel(props: SettingsPanelProps) {
  const { onClose, variant, initialSection, ringFocusRequest = 0, windowNavigation } = props
  useLocale()
  const env = usePlatformEnv()
  const [ownId, setOwnId] = useState(initialSection)
  const [headerActions, setHeaderActions] = useState<HTMLElement | null>(null)
  const channels = useChannelBindings()
  const isOffered: Partial<Record<SettingsSectionId, boolean>> = {
    channel: channels.isLoading || channels.isError || channels.rows.length > 0,
    mcp: useServiceHas('access_key'),
  }
  const sections = SETTINGS_SECTIONS.filter(({ id, isShown }) => (isShown?.(env) ?? true) && isOffered[id] !== false)
  const wantedId = windowNavigation ? windowNavigation.section : ownId
  const selected = sections.find(({ id }) => id === wantedId) ?? SETTINGS_SECTIONS[0]
  // The previous section stays on screen while the code of the next one loads.
  const { id, stage, Body } = useDeferredValue(selected)
  const title = settingsSectionLabel(id)
  const isWindow = variant === 'window'
  // In a browser, the page of the settings window has no window to close.
  const isOwnPage = isWindow && env.target === 'web'

  return (
    <div className="@container size-full min-h-0">
      <div className="flex size-full flex-col @xl:flex-row">
        <SettingsNavigation
          sections={sections}
          current={selected.id}
          onSelect={windowNavigation?.onNavigate ?? setOwnId}
          className={isWindow && !isOwnPage ? 'mt-12 pt-0' : 'bg-window'}
        />
        <main className="flex min-h-0 min-w-0 flex-1 flex-col border-border bg-background @xl:border-s">
          <SurfaceHeader className="px-4 @xl:px-7">
            <SurfaceHeaderTitle>{title}</SurfaceHeaderTitle>
            {stage && <StageBadge>{stage}</StageBadge>}
            <SurfaceHeaderActions ref={setHeaderActions} className="app-no-drag" />
            {isOwnPage && <SurfaceHeaderCloseButton onClick={onClose} />}
          </SurfaceHeader>
          <SettingsPanelContext value={{ title, headerActions, ringFocusRequest, onClose }}>
            <Suspense
              fallback={
                <div className="px-4 pt-1 @xl:px-7">
                  <SettingsSectionBody loading />
                </div>
              }
            >
              <ScrollArea key={id} className="min-h-0 flex-1">
                <div className="mx-auto max-w-186 px-4 pt-1 pb-7 @xl:px-7">
                  <ErrorBoundary fallback={SectionFailure} loadAgain={Body.loadAgain}>
                    <Body />
                  </ErrorBoundary>
                </div>
              </ScrollArea>
            </Suspense>
          </SettingsPanelContext>
        </main>
      </div>
    </div>
  )
}

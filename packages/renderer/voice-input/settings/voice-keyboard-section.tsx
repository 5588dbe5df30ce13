import {
  voiceSettingsShortcuts,
  voiceSettingsSoundAndText,
  voiceSettingsUnsupportedPlatform,
} from '#renderer/messages/voice-input-settings'
import {
  recheckPermission,
  usePermissionAccessExit,
  usePermissionSnapshot,
} from '#renderer/permission/permission-client'
import { SettingsSkeletonRow } from '#renderer/shell/settings-parts/rows'
import { SettingsCard, SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { Skeleton } from '#renderer/ui/skeleton'
import { useVoiceHistory } from '../history/voice-history-query'
import { useRingFeature } from '../ring/ring-feature'
import { RingSettingsTarget } from '../ring/ring-settings-target'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'
import { resolveVoiceKeyboardListenerStatus } from './listener-availability'
import { VoicePolishSettings } from './polish-settings'
import { VoiceShortcutSettings } from './shortcuts/shortcut-settings'
import { VoiceKeyboardStatusPanel } from './status-panel'
import { VoiceKeyboardTryCard } from './try-card'
import { useLoadedVoiceInputSettings } from './voice-input-settings'
import {
  openVoiceGuide,
  practiseVoiceKeyboard,
  startVoiceKeyboard,
  switchVoiceKeyboard,
} from './voice-keyboard-actions'

function VoiceKeyboardSectionSkeleton() {
  return (
    <div aria-busy="true" className="flex flex-col gap-5">
      <SettingsCard>
        <SettingsSkeletonRow />
      </SettingsCard>
      <Skeleton className="h-47 rounded-lg" />
      <SettingsSectionBlock title={voiceSettingsShortcuts()} preserveCase>
        <SettingsSkeletonRow delay={100} />
        <SettingsSkeletonRow delay={125} />
      </SettingsSectionBlock>
      <SettingsSectionBlock title={voiceSettingsSoundAndText()} preserveCase>
        <SettingsSkeletonRow delay={150} />
      </SettingsSectionBlock>
    </div>
  )
}

export function VoiceKeyboardSection() {
  const settings = useLoadedVoiceInputSettings()
  const permissionState = usePermissionSnapshot()
  const listener = useVoiceInputListenerDiagnostics()
  const hasRingFeature = useRingFeature()
  const used = (useVoiceHistory().data?.entries.length ?? 0) > 0
  usePermissionAccessExit('voice-keyboard', () => void listener.refreshDiagnostics())
  if (settings === null) return <VoiceKeyboardSectionSkeleton />

  if (permissionState?.entries.accessibility.reading === 'unsupported') {
    return (
      <SettingsSectionBody loading={false}>
        <SettingsCard className="py-4 text-row">{voiceSettingsUnsupportedPlatform()}</SettingsCard>
      </SettingsSectionBody>
    )
  }

  const { enabled } = settings
  const availability = resolveVoiceKeyboardListenerStatus({
    // After a failed start there is no listener; the recovery row says so.
    enabled: enabled && listener.runtimeFailure === null,
    permissionState,
    nativeListenerStatus: listener.nativeListenerStatus,
    onOpenPermissionGuide: openVoiceGuide,
    onRecheckAccessibility: () => void recheckPermission('accessibility').then(listener.refreshDiagnostics),
    onRetryListener: () => void listener.retryHotkeyListener(),
  })

  async function retryRuntime(): Promise<void> {
    await startVoiceKeyboard()
    await listener.refreshDiagnostics()
  }

  const practise = () => void practiseVoiceKeyboard()
  return (
    <SettingsSectionBody loading={false}>
      <VoiceKeyboardStatusPanel
        enabled={enabled}
        hasRuntimeFailure={listener.runtimeFailure !== null}
        permissionState={permissionState}
        onEnabledChange={(next) =>
          switchVoiceKeyboard(next, { isNew: !used && !settings.guideCompleted, permissionState })
        }
        onRetryRuntime={retryRuntime}
      />
      <VoiceKeyboardTryCard onTry={practise} />
      <VoiceShortcutSettings
        settings={settings}
        availability={availability}
        fnSystemSuppression={listener.fnSystemSuppression}
        secureInput={listener.secureInput}
        onReplayGuide={practise}
      />
      <VoicePolishSettings settings={settings} />
      {hasRingFeature && <RingSettingsTarget disabled={!enabled} />}
    </SettingsSectionBody>
  )
}

/*
 * Shows the card that switches voice input on and off, with its follow-up rows. The switch
 * displays the value passed in and only requests a change, so it moves when the parent reports the
 * new value. While voice input is enabled, the card can also show a retry row after a runtime
 * failure and the list of permissions. Switching and retrying both go through an action runner,
 * whose pending flag drives the spinners.
 */
import { useLocale } from '#renderer/messages/locale'
import { uiRetry } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-settings'
import { usePermissionActionRunner } from '#renderer/permission/permission-client'
import { SettingsDivider, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsCard } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { Switch } from '#renderer/ui/switch'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { VoicePermissionList } from './permission-list'

/**
 * These ids tie the label and the description to the switch. They are constants, so only one such
 * panel may be on a page at a time.
 */
const SWITCH_ID = 'voice-keyboard-enabled'
const DESCRIPTION_ID = 'voice-keyboard-enabled-description'

/**
 * Mounted only while there is a failure, so its alert role announces the message when the row
 * appears. The button is disabled while a retry is pending, which prevents a second one from being
 * started by another click.
 */
function VoiceRuntimeRecoveryRow({ onRetry }: { onRetry: () => Promise<unknown> }) {
  const { pending, run } = usePermissionActionRunner()
  return (
    <div
      data-voice-runtime-recovery=""
      className="flex min-h-12 items-center justify-between gap-4 border-t border-border py-2"
    >
      <p role="alert" className="text-row text-destructive">
        {m.voiceSettingsStopped()}
      </p>
      <Button variant="outline" aria-busy={pending} disabled={pending} onClick={() => run(onRetry)}>
        {pending && <Spinner data-icon="inline-start" className="size-3.5" />}
        {uiRetry()}
      </Button>
    </div>
  )
}

interface VoiceKeyboardStatusPanelProps {
  readonly enabled: boolean
  readonly hasRuntimeFailure: boolean
  /**
   * Has an effect only together with enabled; a failure is not shown while voice input is off.
   */
  readonly permissionState: PermissionSnapshot | null
  readonly onEnabledChange: (enabled: boolean) => Promise<unknown>
  readonly onRetryRuntime: () => Promise<unknown>
}

export function VoiceKeyboardStatusPanel(props: VoiceKeyboardStatusPanelProps) {
  const { enabled, hasRuntimeFailure, permissionState, onEnabledChange, onRetryRuntime } = props
  const appName = useLocale().desktopAppNames.displayName
  // The switch follows the core, and a start can take many seconds on a busy machine.
  const { pending, run } = usePermissionActionRunner()
  // While a change is pending the switch is marked busy but not disabled. A null permission state
  // leaves out the divider together with the list, so no stray line remains at the end of the
  // card.
  return (
    <SettingsCard>
      <SettingsRow
        compact
        label={m.voiceSettingsEnabled()}
        htmlFor={SWITCH_ID}
        description={m.voiceSettingsEnabledDetail({ appName })}
        descriptionId={DESCRIPTION_ID}
        control={
          <>
            {pending && <Spinner className="size-3.5 text-muted-foreground" />}
            <Switch
              aria-busy={pending}
              id={SWITCH_ID}
              aria-describedby={DESCRIPTION_ID}
              checked={enabled}
              onCheckedChange={(next) => run(() => onEnabledChange(next))}
            />
          </>
        }
      />
      {enabled && hasRuntimeFailure && <VoiceRuntimeRecoveryRow onRetry={onRetryRuntime} />}
      {enabled && permissionState !== null && (
        <>
          <SettingsDivider />
          <VoicePermissionList snapshot={permissionState} />
        </>
      )}
    </SettingsCard>
  )
}

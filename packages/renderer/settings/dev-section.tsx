/*
 * Shows the developer settings with a single row for the memo engine. The choice lives in a shared
 * store: the selector writes to it, and the subscription here redraws the row.
 */
import { memoEngineSetting } from '#renderer/editor/memo-engine'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconTextLines } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/settings'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { DevEngineSelector } from './dev-engine-selector'

export function DevSection() {
  const engine = useStore(memoEngineSetting)
  // `set` is handed over detached from its object, so it must work without `this`.
  return (
    <SettingsSectionBlock title={m.settingsDeveloper()}>
      <SettingsRow
        icon={InterfaceIconTextLines}
        label={m.settingsMemoEngine()}
        description={m.settingsMemoEngineNote()}
        control={<DevEngineSelector engine={engine} onSelect={memoEngineSetting.set} />}
      />
    </SettingsSectionBlock>
  )
}

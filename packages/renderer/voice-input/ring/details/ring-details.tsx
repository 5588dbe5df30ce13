import { useId, useState } from 'react'
import { ringHowTo, ringLabel, ringMore, ringRemove, ringRemoveConnected } from '#renderer/messages/ring'
import { SettingsDivider, SettingsLinkRow, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { findRing, isRingBusy, isRingConnected, ringDisplayName } from '../ring-view'
import { useRingDetails } from './details-model'
import { RingFirmwareSection } from './firmware-rows'
import { RingMoreDetails } from './more-details'
import { RingNameRow } from './ring-name-field'
import { RingPicker } from './ring-picker'
import { RingStatusRow } from './status-row'
import { useKeptFocus } from './use-kept-focus'

/** All about one ring. */
export function RingDetails() {
  const { state, actions } = useRingDetails()
  const { entry, radioCode, moreOpen, dictationBusy } = state
  const moreId = useId()
  const keptFocus = useKeptFocus()
  // The id that the ring was first shown with, so that a name which is being typed stays when the ring gets another id.
  const [shownId, setShownId] = useState(entry.id)
  if (findRing([entry], shownId) === undefined) setShownId(entry.id)
  const isConnected = isRingConnected(entry)
  const cannotRemove = dictationBusy || isRingBusy(entry) || entry.connectionState === 'renaming'
  return (
    <div data-slot="ring-details" {...keptFocus}>
      <SettingsRow compact label={ringLabel()} control={<RingPicker />} />
      <SettingsDivider />
      <RingStatusRow />
      <SettingsDivider />
      <RingNameRow
        key={shownId}
        name={ringDisplayName(entry)}
        editable={entry.connectionState === 'online' && radioCode === null}
        onSave={actions.rename}
      />
      <SettingsDivider />
      {isConnected && radioCode === null && (
        <>
          <RingFirmwareSection />
          <SettingsDivider />
        </>
      )}
      <SettingsLinkRow label={ringHowTo()} onClick={actions.openHowto} />
      <SettingsDivider />
      <SettingsLinkRow label={ringMore()} expanded={moreOpen} controlsId={moreId} onClick={actions.toggleMore} />
      {moreOpen && <RingMoreDetails id={moreId} />}
      <SettingsDivider />
      <Button
        data-slot="ring-unbind"
        variant="link"
        disabled={cannotRemove}
        className="my-1.5 -ms-2 text-row text-destructive focus-visible:underline"
        onClick={actions.promptUnbind}
      >
        {isConnected ? ringRemoveConnected() : ringRemove()}
      </Button>
    </div>
  )
}

import type { ReactNode } from 'react'
import * as m from '#renderer/messages/ring-firmware'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { RingDeviceVisual } from '../picture/ring-device-visual'
import { isRingBusy, isRingConnected } from '../ring-view'
import { useRingDetails } from './details-model'

const PICTURE_SIZE = 132
const LINK_QUALITY_LABELS = { good: m.ringSignalGood, fair: m.ringSignalFair, weak: m.ringSignalWeak }

function FactRow({ label, children }: { label: string; children: ReactNode }) {
  const value = <span className="flex items-center gap-2 text-row text-muted-foreground tabular-nums">{children}</span>
  return <SettingsRow compact label={label} control={value} />
}

/** The ring's picture and what identifies it. */
export function RingMoreDetails({ id }: { id: string }) {
  const { state, actions } = useRingDetails()
  const { entry, radioCode } = state
  const { hardwareVersion, linkQuality, macAddress, protocolVersion } = entry
  const isConnected = isRingConnected(entry) && radioCode === null
  return (
    <div id={id} data-slot="ring-more" className="mb-4 rounded-md bg-foreground/3 px-4 py-1">
      <RingDeviceVisual size={PICTURE_SIZE} />
      <FactRow label={m.ringHardwareVersion()}>{hardwareVersion ?? m.ringUnknown()}</FactRow>
      {isConnected && linkQuality !== null && (
        <FactRow label={m.ringSignal()}>{LINK_QUALITY_LABELS[linkQuality]()}</FactRow>
      )}
      <FactRow label={m.ringMacAddress()}>
        {macAddress === null ? (
          m.ringUnknown()
        ) : (
          <>
            <span className="font-mono text-xs">{macAddress}</span>
            <Button variant="link" className="-me-2" onClick={() => actions.copyMac(macAddress)}>
              {m.ringCopy()}
            </Button>
          </>
        )}
      </FactRow>
      <FactRow label={m.ringProtocol()}>
        {protocolVersion === null ? m.ringUnknown() : m.ringProtocolVersion({ version: String(protocolVersion) })}
      </FactRow>
      {isConnected && (
        <FactRow label={m.ringLocalFirmware()}>
          <Button variant="link" className="-me-2" disabled={isRingBusy(entry)} onClick={actions.openLocalFirmware}>
            {m.ringChoosePackage()}
          </Button>
        </FactRow>
      )}
    </div>
  )
}

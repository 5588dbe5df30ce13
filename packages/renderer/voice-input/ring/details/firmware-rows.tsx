import type { ReactNode } from 'react'
import * as m from '#renderer/messages/ring-firmware'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { Progress } from '#renderer/ui/progress'
import { MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT } from '#shared/ring-domain/ring-limits'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { RingErrorCodeDisclosure } from '../notices/error-code-disclosure'
import { FIRMWARE_UPDATE_BATTERY_PERCENT, ringFirmwareErrorCopy } from '../notices/error-texts'
import { useRingDetails } from './details-model'
import { RingInlineSpinner } from './inline-spinner'

interface FirmwareRowProps {
  readonly description: ReactNode
  readonly control: ReactNode
  /** Changes of the description are announced. */
  readonly live?: boolean
}

function FirmwareRow({ description, control, live = false }: FirmwareRowProps) {
  const text = <span className="tabular-nums">{description}</span>
  return (
    <SettingsRow
      compact
      slot="ring-firmware"
      label={m.ringFirmware()}
      liveDescription={live}
      description={text}
      control={control}
    />
  )
}

function quiet(text: string): ReactNode {
  return <span className="text-xs text-muted-foreground">{text}</span>
}

function RingFirmwareProgressRow({ percent, label }: { percent: number; label: string }) {
  const value = Math.min(100, Math.max(0, percent))
  return (
    <FirmwareRow live description={label} control={<Progress className="w-32" aria-label={label} value={value} />} />
  )
}

interface CheckRowProps {
  readonly entry: RingView
  readonly version: string
}

function RingFirmwareAvailableRow({ entry, version }: CheckRowProps) {
  const { installFirmware } = useRingDetails().actions
  const { batteryPercent, latestFirmwareVersion } = entry
  const mustCharge = batteryPercent !== null && batteryPercent < MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT
  const description = (
    <>
      {version} ·{' '}
      <span className="text-foreground">
        {m.ringFirmwareAvailable({ versionName: latestFirmwareVersion ?? m.ringUnknown() })}
      </span>
    </>
  )
  const control = mustCharge ? (
    quiet(m.ringFirmwareChargeFirst({ percent: FIRMWARE_UPDATE_BATTERY_PERCENT }))
  ) : (
    <Button size="sm" onClick={installFirmware}>
      {m.ringFirmwareInstall()}
    </Button>
  )
  return <FirmwareRow live {...{ description, control }} />
}

function RingFirmwareCheckRow({ entry, version }: CheckRowProps) {
  const { checkFirmware } = useRingDetails().actions
  const { firmwareCheckStatus, firmwareCheckErrorCode } = entry
  const check = (
    <Button variant="outline" size="sm" onClick={checkFirmware}>
      {m.ringFirmwareCheck()}
    </Button>
  )
  switch (firmwareCheckStatus) {
    case 'available':
      return <RingFirmwareAvailableRow {...{ entry, version }} />
    case 'checking':
      return (
        <FirmwareRow
          description={version}
          control={
            <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
              <RingInlineSpinner />
              {m.ringFirmwareChecking()}
            </span>
          }
        />
      )
    case 'up_to_date':
      return <FirmwareRow description={version} control={quiet(m.ringFirmwareUpToDate())} />
    case 'failed': {
      const description = (
        <>
          {version} · {ringFirmwareErrorCopy(firmwareCheckErrorCode) ?? m.ringFirmwareCheckFailed()}{' '}
          <RingErrorCodeDisclosure code={firmwareCheckErrorCode ?? 'RING_FIRMWARE_CHECK_FAILED'} />
        </>
      )
      return <FirmwareRow live description={description} control={check} />
    }
    case 'unknown':
      return <FirmwareRow description={version} control={check} />
  }
}

/** The ring's firmware: its version, what a check has found, and the course of an update. */
export function RingFirmwareSection() {
  const { entry } = useRingDetails().state
  const version = entry.firmwareVersion ?? m.ringUnknown()
  const { dfuState } = entry
  switch (dfuState.status) {
    case 'downloading':
    case 'flashing': {
      const text = dfuState.status === 'flashing' ? m.ringFirmwareFlashing : m.ringFirmwareDownloading
      return <RingFirmwareProgressRow percent={dfuState.percent} label={text({ percent: String(dfuState.percent) })} />
    }
    case 'succeeded': {
      if (entry.firmwareCheckStatus === 'available') return <RingFirmwareAvailableRow {...{ entry, version }} />
      const updated = m.ringFirmwareUpdated({ version: dfuState.currentVersion ?? version })
      return (
        <FirmwareRow
          live
          description={version}
          control={<span className="text-xs text-success tabular-nums">{updated}</span>}
        />
      )
    }
    case 'idle':
    case 'failed':
      return <RingFirmwareCheckRow {...{ entry, version }} />
  }
}

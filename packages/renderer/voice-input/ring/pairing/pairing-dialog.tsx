import { type ReactNode, type RefObject, useState } from 'react'
import { trayRingOnline } from '#renderer/messages/native-menus'
import { ringBattery, ringConnecting, ringConnectionLimit } from '#renderer/messages/ring'
import {
  ringDone,
  ringNowInUse,
  ringPairingFailed,
  ringScanning,
  ringScanningDetail,
} from '#renderer/messages/ring-pairing'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import { MAX_CONNECTED_RINGS } from '#shared/ring-domain/ring-limits'
import { RingDialogFooter, RingDialogFrame, RingDialogHeader, RingUsageHints } from '../dialogs/dialog-frame'
import { RingErrorCodeDisclosure } from '../notices/error-code-disclosure'
import { ringPairingErrorCopy } from '../notices/error-texts'
import { RingDeviceVisual } from '../picture/ring-device-visual'
import { ringDisplayName } from '../ring-view'
import { RingCandidateChooser, RingName, RingNotFoundView, useRingPairing } from './candidate-views'
import { closePairingStage, pairingPictureTone, type RingPairingStage, resolvePairingStage } from './pairing-stage'
import { RingRebindConfirmDialog } from './rebind-confirm-dialog'

function RingProgressView({ title, detail, onCancel }: { title: string; detail: ReactNode; onCancel: () => void }) {
  return (
    <>
      <RingDialogHeader title={title} description={detail} />
      <RingDialogFooter>
        <Button variant="outline" size="lg" onClick={onCancel}>
          {uiCancel()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

function RingPairingSuccessView({ ringId }: { ringId: string }) {
  const { state, actions } = useRingPairing()
  const ring = state.rings.find(({ id }) => id === ringId)
  const percent = ring?.batteryPercent ?? null
  const replacesAnother = state.rings.length > 1 && state.primaryRingId === ringId
  const description = (
    <>
      <span className="tabular-nums">
        <RingName>{ringDisplayName(ring)}</RingName>
        {percent !== null && ` · ${ringBattery({ percent: String(percent) })}`}
      </span>
      {replacesAnother && <span className="block">{ringNowInUse()}</span>}
    </>
  )
  return (
    <>
      <RingDialogHeader title={trayRingOnline()} description={description} />
      <RingUsageHints />
      <RingDialogFooter>
        <Button size="lg" onClick={() => actions.completeSuccess(ringId)}>
          {ringDone()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

function RingPairingFailureView({ code }: { code: RingErrorCode }) {
  const { rescan, dismissFailedStage } = useRingPairing().actions
  if (code === 'RING_NOT_FOUND') return <RingNotFoundView onDismiss={dismissFailedStage} />
  const text =
    code === 'RING_CONNECTION_LIMIT'
      ? ringConnectionLimit({ max: String(MAX_CONNECTED_RINGS) })
      : ringPairingErrorCopy(code)
  return (
    <>
      <RingDialogHeader title={ringPairingFailed()} description={text} />
      <div className="-mt-2 text-center">
        <RingErrorCodeDisclosure code={code} />
      </div>
      <RingDialogFooter>
        <Button variant="outline" size="lg" onClick={dismissFailedStage}>
          {uiCancel()}
        </Button>
        <Button size="lg" onClick={rescan}>
          {uiRetry()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

interface RingPairingStageViewProps {
  readonly shown: RingPairingStage
  readonly showList: boolean
  readonly onShowList: () => void
}

function RingPairingStageView({ shown, showList, onShowList }: RingPairingStageViewProps) {
  const { cancelScan, cancelConnecting } = useRingPairing().actions
  switch (shown.stage) {
    case 'scanning':
      return <RingProgressView title={ringScanning()} detail={ringScanningDetail()} onCancel={cancelScan} />
    case 'selecting':
      return <RingCandidateChooser candidates={shown.candidates} {...{ showList, onShowList }} />
    case 'connecting':
    case 'rebinding':
      return (
        <RingProgressView
          title={ringConnecting()}
          detail={<RingName>{shown.targetName}</RingName>}
          onCancel={cancelConnecting}
        />
      )
    case 'succeeded':
      return <RingPairingSuccessView ringId={shown.ringId} />
    case 'failed':
      return <RingPairingFailureView code={shown.code} />
  }
}

/** Shows the pairing that runs in the core. It opens and closes with it. */
export function RingPairingDialog({ home }: { home: RefObject<HTMLElement | null> }) {
  const { state, actions } = useRingPairing()
  const { disabled, pairingFlow, pairingErrorCode } = state
  const [showList, setShowList] = useState(false)
  if (showList && pairingFlow.stage === 'scanning') setShowList(false)

  const stage = resolvePairingStage(state)
  // Keeps the content in place while the dialog fades away.
  const [lastStage, setLastStage] = useState(stage)
  if (stage !== null && JSON.stringify(stage) !== JSON.stringify(lastStage)) setLastStage(stage)
  const shown = stage ?? lastStage
  const tone = shown && pairingPictureTone(shown, showList)

  const rebindFlow =
    !disabled && pairingErrorCode === null && pairingFlow.stage === 'rebind_confirm_required' ? pairingFlow : null
  return (
    <>
      <RingDialogFrame
        open={stage !== null}
        slot="ring-connect-dialog"
        home={home}
        onClose={() => stage && closePairingStage(stage, actions)}
      >
        {tone && <RingDeviceVisual tone={tone === 'default' ? undefined : tone} />}
        {shown && <RingPairingStageView {...{ shown, showList }} onShowList={() => setShowList(true)} />}
      </RingDialogFrame>
      <RingRebindConfirmDialog flow={rebindFlow} />
    </>
  )
}

import { useContext } from 'react'
import { ControlIconChevronRight } from '#renderer/icons/control-icons'
import { ringConnect } from '#renderer/messages/ring'
import * as m from '#renderer/messages/ring-pairing'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import type { RingScanCandidate } from '#shared/ring-domain/ring-snapshot'
import { RingDialogFooter, RingDialogHeader } from '../dialogs/dialog-frame'
import { RingPairingContext, type RingPairingModel } from './pairing-model'

const GOOD_SIGNAL_DBM = -65
const FAIR_SIGNAL_DBM = -80

export function useRingPairing(): RingPairingModel {
  const model = useContext(RingPairingContext)
  if (model === null) throw new Error('The pairing dialog is outside the ring block')
  return model
}

export function ringSignalLabel(rssi: number | null): string {
  if (rssi === null) return m.ringSignalIsUnknown()
  if (rssi >= GOOD_SIGNAL_DBM) return m.ringSignalIsGood()
  return rssi >= FAIR_SIGNAL_DBM ? m.ringSignalIsFair() : m.ringSignalIsWeak()
}

export function RingName({ children }: { children: string }) {
  return <b className="font-semibold text-foreground">{children}</b>
}

/** Nothing was found: what helps, and another search. */
export function RingNotFoundView({ onDismiss }: { onDismiss: () => void }) {
  const { rescan } = useRingPairing().actions
  return (
    <>
      <RingDialogHeader title={m.ringNoneFound()} />
      <ul className="flex list-disc flex-col gap-1 ps-4 text-start text-xs/4.5 text-muted-foreground">
        <li>{m.ringTipCharge()}</li>
        <li>{m.ringTipClose()}</li>
        <li>{m.ringTipOther()}</li>
      </ul>
      <RingDialogFooter>
        <Button variant="outline" size="lg" onClick={onDismiss}>
          {uiCancel()}
        </Button>
        <Button size="lg" onClick={rescan}>
          {m.ringSearchAgain()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

function RingCandidateList({ candidates }: { candidates: readonly RingScanCandidate[] }) {
  const { chooseCandidate } = useRingPairing().actions
  return (
    <div
      data-slot="ring-candidate-list"
      className="max-h-64 w-full divide-y divide-border overflow-y-auto rounded-lg border border-border"
    >
      {candidates.map((candidate) => (
        <button
          key={candidate.id}
          type="button"
          data-ring-device-id={candidate.bluetoothId || candidate.id}
          className="flex w-full items-center gap-3 px-3 py-2 text-start outline-ring -outline-offset-2 hover:bg-foreground/5 focus-visible:outline-2"
          onClick={() => chooseCandidate(candidate)}
        >
          <span className="min-w-0 flex-1">
            <span title={candidate.name} className="block truncate text-row font-medium">
              {candidate.name}
            </span>
            <span className="block text-xs/4 text-muted-foreground">{ringSignalLabel(candidate.rssi)}</span>
          </span>
          <ControlIconChevronRight className="size-3.5 shrink-0 text-muted-foreground" />
        </button>
      ))}
    </div>
  )
}

function RingCandidateListView({ candidates }: { candidates: readonly RingScanCandidate[] }) {
  const { cancelScan, rescan } = useRingPairing().actions
  return (
    <>
      <RingDialogHeader title={m.ringsNearby()} description={m.ringsFound({ count: String(candidates.length) })} />
      <RingCandidateList candidates={candidates} />
      <RingDialogFooter>
        <Button variant="outline" size="lg" onClick={rescan}>
          {m.ringSearchAgain()}
        </Button>
        <Button variant="outline" size="lg" onClick={cancelScan}>
          {uiCancel()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

interface RingCandidateChooserProps {
  readonly candidates: readonly RingScanCandidate[]
  readonly showList: boolean
  readonly onShowList: () => void
}

/** Offers the ring with the strongest signal, and the others on request. */
export function RingCandidateChooser({ candidates, showList, onShowList }: RingCandidateChooserProps) {
  const { cancelScan, chooseCandidate } = useRingPairing().actions
  const [strongest, ...others] = candidates
  if (strongest === undefined) return <RingNotFoundView onDismiss={cancelScan} />
  if (showList && others.length > 0) return <RingCandidateListView candidates={candidates} />
  return (
    <>
      <RingDialogHeader title={m.ringFound()} description={<RingName>{strongest.name}</RingName>} />
      {others.length > 0 && (
        <Button variant="link" className="-mt-2" onClick={onShowList}>
          {m.ringShowAll()}
        </Button>
      )}
      <RingDialogFooter>
        <Button variant="outline" size="lg" onClick={cancelScan}>
          {uiCancel()}
        </Button>
        <Button
          size="lg"
          data-ring-device-id={strongest.bluetoothId || strongest.id}
          onClick={() => chooseCandidate(strongest)}
        >
          {ringConnect()}
        </Button>
      </RingDialogFooter>
    </>
  )
}

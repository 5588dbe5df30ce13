import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import * as m from '#renderer/messages/ring-pairing'
import { uiCancel } from '#renderer/messages/ui'
import { guideContinue } from '#renderer/messages/voice-input-guide'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import type { RingPairingFlow } from '#shared/ring-domain/ring-snapshot'
import { useRingPairing } from './candidate-views'

type RebindFlow = Extract<RingPairingFlow, { stage: 'rebind_confirm_required' }>

function describe({ step, candidate: { name }, ownerDisplayName: owner }: RebindFlow) {
  if (step === 2) return { title: m.ringTakeConfirmTitle({ name }), detail: m.ringTakeConfirmDetail() }
  const detail = owner === null ? m.ringTakeDetail({ name }) : m.ringTakeOwnerDetail({ name, owner })
  return { title: m.ringTakeTitle(), detail }
}

/** Asks twice before a ring is taken from another account. */
export function RingRebindConfirmDialog({ flow }: { flow: RebindFlow | null }) {
  const { dismissFlow, advanceRebindStep, confirmRebind } = useRingPairing().actions
  const shown = useRetainedValue(flow)
  const cancel = () => dismissFlow(true)

  return (
    <Dialog open={flow !== null} disablePointerDismissal onOpenChange={(isOpen) => isOpen || cancel()}>
      {shown && (
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{describe(shown).title}</DialogTitle>
            <DialogDescription>{describe(shown).detail}</DialogDescription>
          </DialogHeader>
          <DialogFooter>
            {/* Each step begins here, so that a key that is still held down answers no. */}
            <Button key={shown.step} autoFocus variant="outline" size="lg" onClick={cancel}>
              {uiCancel()}
            </Button>
            {shown.step === 1 ? (
              <Button key="continue" size="lg" onClick={() => advanceRebindStep(shown.candidate.id)}>
                {guideContinue()}
              </Button>
            ) : (
              <Button
                key="confirm"
                variant="destructive"
                size="lg"
                // The second click of a double click was meant for the first question.
                onClick={({ detail }) => detail < 2 && confirmRebind(shown.candidate.id)}
              >
                {m.ringTakeConfirm()}
              </Button>
            )}
          </DialogFooter>
        </DialogContent>
      )}
    </Dialog>
  )
}

/*
 * Lets the user copy the trace and event ids of a fault, from a small button or from a pill that
 * shows them. Both components take their state from `useFaultCopy`, which writes the text of
 * `formatFaultReference` to the clipboard and remembers the outcome with the event id. The pill
 * returns to the reference after a delay, while the button keeps its outcome until another copy or
 * another fault.
 */
import { AnimatePresence, motion } from 'motion/react'
import { useEffect, useState } from 'react'
import { copyTextToClipboard } from '#renderer/foundation/browser/clipboard'
import { ControlIconCheck, ControlIconCopy } from '#renderer/icons/control-icons'
import { noticeCopyReference, noticeErrorReference } from '#renderer/messages/recording-notices'
import { uiCopied, uiCopyFailed } from '#renderer/messages/ui'
import { AnimatedIconSwap } from '#renderer/ui/motion/animated-icon-swap'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { FaultReference } from '../engine/recording-failure'

type Fault = Pick<FaultReference, 'traceId' | 'eventId'>
type CopyOutcome = 'copied' | 'failed'

const OUTCOME_SHOWN_MS = 1800
/**
 * Message functions, called at render time and not when the module loads.
 */
const OUTCOME_TEXTS = { copied: uiCopied, failed: uiCopyFailed }
const BUTTON =
  'inline-flex min-h-6 items-center gap-1 rounded-sm whitespace-nowrap outline-ring outline-offset-2 hover:text-foreground focus-visible:outline-2'

export function formatFaultReference({ traceId, eventId }: Fault): string {
  return `traceId: ${traceId}\neventId: ${eventId}`
}

/** The outcome of a copy counts only for the fault that was copied. */
function useFaultCopy(fault: Fault | null | undefined, resetAfterMs?: number) {
  const [last, setLast] = useState<{ eventId: string; outcome: CopyOutcome } | null>(null)

  useEffect(() => {
    // Without a delay no timer is set, and the outcome stays.
    if (last === null || resetAfterMs === undefined) return
    // Each copy stores a new object, which restarts the effect and clears the earlier timer. With
    // 1800 ms, copies at 0 and 1000 ms reset the outcome once, at 2800 ms.
    const timer = setTimeout(setLast, resetAfterMs, null)
    return () => clearTimeout(timer)
  }, [last, resetAfterMs])

  async function copy(): Promise<void> {
    if (!fault) return
    const isCopied = await copyTextToClipboard(formatFaultReference(fault))
    // Uses the fault from the render in which the click happened. If another fault arrives while
    // the clipboard is busy, the outcome is stored under the old id and is not shown for the new
    // one.
    setLast({ eventId: fault.eventId, outcome: isCopied ? 'copied' : 'failed' })
  }
  // With neither a copy nor a fault both ids are undefined and compare equal, but the outcome read
  // from `last` is then undefined as well.
  return { outcome: last?.eventId === fault?.eventId ? last?.outcome : undefined, copy: () => void copy() }
}

/** A small button that copies the reference of a reported fault. */
export function RecordingErrorReference({ fault }: { fault?: Fault | null }) {
  const { outcome, copy } = useFaultCopy(fault)
  // The return has to come after the hook call, because React needs the same hooks in the same
  // order on every render, with or without a fault.
  if (!fault) return null
  return (
    <span className="inline-flex items-center gap-2 text-xs text-muted-foreground">
      <button type="button" className={BUTTON} data-tip={noticeCopyReference()} onClick={copy}>
        {noticeErrorReference()}
        <AnimatedIconSwap swapKey={String(outcome === 'copied')}>
          {outcome === 'copied' ? <ControlIconCheck className="size-3" /> : <ControlIconCopy className="size-3" />}
        </AnimatedIconSwap>
      </button>
      <output className={outcome === 'failed' ? 'text-destructive' : 'sr-only'}>
        {outcome && OUTCOME_TEXTS[outcome]()}
      </output>
    </span>
  )
}

/** Shows the reference itself, so that it is also on a screenshot. */
export function RecordingFaultPill({ fault, compact = false }: { fault?: Fault | null; compact?: boolean }) {
  const { outcome, copy } = useFaultCopy(fault, OUTCOME_SHOWN_MS)
  // Reduced motion shortens the fade from 0.16 to 0.12 seconds but does not remove it.
  const isStill = usePrefersReducedMotion()
  if (!fault) return null
  return (
    <>
      <button
        type="button"
        className={`${BUTTON} min-h-7 max-w-full text-start text-xs text-muted-foreground`}
        data-trace-id={fault.traceId}
        data-event-id={fault.eventId}
        data-compact={compact ? '' : undefined}
        data-tip={noticeCopyReference()}
        onClick={copy}
      >
        <AnimatePresence initial={false} mode="wait">
          <motion.span
            key={outcome ?? 'idle'}
            className="flex min-w-0 items-center gap-1"
            initial={{ opacity: 0 }}
            animate={{ opacity: 1 }}
            exit={{ opacity: 0 }}
            transition={{ duration: isStill ? 0.12 : 0.16 }}
          >
            {outcome === 'copied' && <ControlIconCheck className="size-3" />}
            {outcome ? OUTCOME_TEXTS[outcome]() : <FaultText fault={fault} compact={compact} />}
          </motion.span>
        </AnimatePresence>
      </button>
      <output className="sr-only">{outcome && OUTCOME_TEXTS[outcome]()}</output>
    </>
  )
}

function FaultText({ fault, compact }: { fault: Fault; compact: boolean }) {
  const reference = formatFaultReference(fault)
  // The full form keeps the line break between the two ids through `whitespace-pre-wrap`, and may
  // break anywhere so that long ids fit a narrow pill.
  if (!compact)
    return <span className="min-w-0 font-mono text-[10px]/3.5 wrap-anywhere whitespace-pre-wrap">{reference}</span>
  // The compact form shows only the first eight characters of the event id: `0123456789ab` appears
  // as `01234567`. Screen readers still get the whole reference, and a copy contains it in full.
  return (
    <>
      <ControlIconCopy className="size-3" />
      {`${noticeErrorReference()} · ${fault.eventId.slice(0, 8)}`}
      <span className="sr-only">{reference}</span>
    </>
  )
}

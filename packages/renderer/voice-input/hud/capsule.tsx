import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { useShake } from '../shake'
import { type CapsuleDisplayState, createCapsuleDisplayState, updateCapsuleDisplayState } from './capsule-display-state'
import { CapsuleError } from './capsule-error'
import { CapsuleParts } from './capsule-parts'
import type { HudCallbacks } from './hud-callbacks'
import { InCapsuleToast, type InCapsuleToastCallbacks } from './in-capsule-toast'
import { IridescentRim } from './iridescent-rim'
import { usePulse } from './use-pulse'

const MIN_TOAST_WIDTH = 106
const OPENING = { duration: 260, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }

export interface CapsuleCallbacks
  extends InCapsuleToastCallbacks,
    Pick<HudCallbacks, 'onCancel' | 'onRetry' | 'onCloseError'> {
  /** The pointer is over one of the capsule's buttons. */
  onCapsuleWantsPointer(wantsPointer: boolean): void
}

interface CapsuleProps {
  readonly snapshot: VoiceInputSnapshot
  readonly toast: VoiceInputToast | null
  readonly getAudioLevel: () => number
  readonly callbacks: CapsuleCallbacks
}

function useCapsuleDisplay(snapshot: VoiceInputSnapshot, toastId: number | null): CapsuleDisplayState {
  const [held, setHeld] = useState(() => ({ snapshot, display: createCapsuleDisplayState(snapshot, toastId) }))
  if (held.snapshot === snapshot) return held.display
  const display = updateCapsuleDisplayState(held.display, snapshot, toastId)
  setHeld({ snapshot, display })
  return display
}

export function Capsule({ snapshot, toast, getAudioLevel, callbacks }: CapsuleProps) {
  const { visual, retryableError, busyFeedbackVersion } = snapshot.hud
  const display = useCapsuleDisplay(snapshot, toast?.id ?? null)
  const [toastWidth, setToastWidth] = useState(MIN_TOAST_WIDTH)
  const [errorWidth, setErrorWidth] = useState<number | null>(null)
  const fitError = useCallback((rowWidth: number) => setErrorWidth(rowWidth + 2), [])
  const fitToast = useCallback((rowWidth: number) => setToastWidth(Math.max(MIN_TOAST_WIDTH, rowWidth + 2)), [])

  const isOpen = visual.visible || toast !== null
  const ownWidth = visual.phase === 'retryable-error' ? (errorWidth ?? visual.width) : visual.width
  const width = useRetainedValue(isOpen ? (toast === null ? ownWidth : toastWidth) : null)
  const failure = useRetainedValue(retryableError)
  const showsParts = visual.visible && toast === null
  const showsError = toast === null && display.displayVisual.phase === 'retryable-error'

  const shell = useRef<HTMLDivElement>(null)
  const parts = useRef<HTMLDivElement>(null)
  const isPulsing = usePulse(busyFeedbackVersion)
  useShake(shell, retryableError === null ? null : `${retryableError.entryId} ${retryableError.attemptCount}`)

  // It appears as a small drop and widens a moment later to fit its content.
  useLayoutEffect(() => {
    if (display.initialSnapshot === null || prefersReducedMotion()) return
    shell.current?.animate([{ width: '56px', scale: 0.84 }, {}], OPENING)
    parts.current?.animate([{ opacity: 0, scale: 0.6 }, {}], OPENING)
  }, [display.initialSnapshot])

  return (
    <div data-pulse={isPulsing || undefined} className="capsule">
      <div
        ref={shell}
        data-slot="capsule-shell"
        data-open={isOpen || undefined}
        data-outline={isOpen ? visual.outlineTone : 'none'}
        className="capsule-shell"
        style={{ width }}
      >
        <IridescentRim isActive={isOpen && visual.outlineTone === 'ring-iridescent'} getAudioLevel={getAudioLevel} />
        <div className="capsule-window hud-cloth">
          <div ref={parts} className="absolute inset-0">
            <CapsuleParts
              display={display}
              areShown={showsParts}
              getAudioLevel={getAudioLevel}
              onCancel={callbacks.onCancel}
              onWantsPointer={callbacks.onCapsuleWantsPointer}
            />
            <AnimatePresence initial={false}>
              {showsError && (
                <m.div
                  key="error"
                  className="capsule-content"
                  initial={{ opacity: 0 }}
                  animate={{ opacity: 1, transition: { duration: 0.16, delay: 0.08 } }}
                  exit={{ opacity: 0, transition: { duration: 0.08 } }}
                  onPointerEnter={() => callbacks.onCapsuleWantsPointer(true)}
                  onPointerLeave={() => callbacks.onCapsuleWantsPointer(false)}
                >
                  <CapsuleError
                    reason={failure?.failure.reason}
                    isOffered={showsParts}
                    onWidthChange={fitError}
                    callbacks={callbacks}
                  />
                </m.div>
              )}
              {toast !== null && (
                <div key={toast.id} className="capsule-content">
                  <InCapsuleToast
                    toast={toast}
                    handoff={snapshot.unsupportedHandoff}
                    callbacks={callbacks}
                    onWidthChange={fitToast}
                  />
                </div>
              )}
            </AnimatePresence>
          </div>
        </div>
      </div>
    </div>
  )
}

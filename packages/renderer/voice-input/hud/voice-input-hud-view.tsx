import { AnimatePresence } from 'motion/react'
import { useEffect, useMemo, useRef } from 'react'
import { InterfaceIconClock, InterfaceIconLock } from '#renderer/icons/interface-icons'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { VoiceInputSurfaceFrame } from '../overlay/surface-frame'
import { BubbleToast, type BubbleToastCallbacks } from './bubble-toast'
import { Capsule, type CapsuleCallbacks } from './capsule'
import './hud.css'
import type { HudCallbacks } from './hud-callbacks'
import { useHudHitRegions } from './hud-hit-regions'
import { createHudInteractiveTracker } from './hud-interactive-tracker'
import { hudStatusText } from './hud-status-text'
import { type HudToastLayout, resolveHudToastLayout } from './hud-toast-layout'
import { StatusBubble, ToolStagePill } from './status-bubbles'

interface VoiceInputHudViewProps {
  readonly snapshot: VoiceInputSnapshot
  readonly getAudioLevel: () => number
  /** New for each presentation of the window. */
  readonly callbacks: HudCallbacks
}

/** The callbacks, with what the capsule and its toast say about the pointer brought together. */
function useStageCallbacks(callbacks: HudCallbacks): CapsuleCallbacks & BubbleToastCallbacks {
  const tracker = useMemo(() => createHudInteractiveTracker(callbacks.onInteractiveChange), [callbacks])
  useEffect(() => tracker.release, [tracker])

  return useMemo(() => {
    /** Gives pointer and keyboard back to the application below. */
    function release(): void {
      tracker.release()
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    }
    return {
      ...callbacks,
      onCapsuleWantsPointer: tracker.setCapsule,
      onToastWantsPointer: tracker.setToast,
      onConfirmHandoff(sessionId) {
        release()
        callbacks.onConfirmHandoff(sessionId)
      },
      onOpenChat(sessionId) {
        release()
        callbacks.onOpenChat(sessionId)
      },
    }
  }, [callbacks, tracker])
}

interface BubblesProps {
  readonly snapshot: VoiceInputSnapshot
  readonly layout: HudToastLayout
  readonly callbacks: BubbleToastCallbacks
}

function Bubbles({ snapshot, layout, callbacks }: BubblesProps) {
  const { companionBubbleToast, standaloneBubbleToast, activeToolStage } = layout
  return (
    <>
      <div className="hud-row bottom-16">
        <AnimatePresence>
          {companionBubbleToast !== null && (
            <BubbleToast key={companionBubbleToast.id} toast={companionBubbleToast} isCompact callbacks={callbacks} />
          )}
          {activeToolStage !== null && <ToolStagePill key="tool-stage" stage={activeToolStage} />}
          {layout.showDurationLimitTranscribing && (
            <StatusBubble key="duration-limit" icon={InterfaceIconClock} iconColor="text-hud-amber">
              {hudStatusText(snapshot, layout)}
            </StatusBubble>
          )}
          {layout.showHandsFree && (
            <StatusBubble key="hands-free" icon={InterfaceIconLock} iconColor="text-hud-blue">
              {hudStatusText(snapshot, layout)}
            </StatusBubble>
          )}
        </AnimatePresence>
      </div>
      <div className="hud-row bottom-4">
        <AnimatePresence>
          {standaloneBubbleToast !== null && (
            <BubbleToast
              key={standaloneBubbleToast.id}
              toast={standaloneBubbleToast}
              isCompact={false}
              callbacks={callbacks}
            />
          )}
        </AnimatePresence>
      </div>
    </>
  )
}

/** The capsule at the bottom of the screen, with what it has to say above it or in its place. */
export function VoiceInputHudView({ snapshot, getAudioLevel, callbacks }: VoiceInputHudViewProps) {
  const stage = useRef<HTMLDivElement>(null)
  const { hud, toast } = snapshot
  const layout = resolveHudToastLayout(snapshot)
  const stageCallbacks = useStageCallbacks(callbacks)
  const isRetryableError = hud.visual.phase === 'retryable-error'
  const { showCancel, cancelOffsetX } = hud.visual
  const errorKey = hud.retryableError && `${hud.retryableError.entryId} ${hud.retryableError.attemptCount}`

  useHudHitRegions({
    stage,
    isVisible: hud.visible || toast !== null,
    controlsKey: [layout.capsuleActive, showCancel, errorKey, toast?.id].join(),
    isRetryableError,
    cancelOffsetX,
    onChange: callbacks.onHitRegionsChange,
  })

  return (
    <>
      <VoiceInputSurfaceFrame surface="hud" snapshot={snapshot} onPresentation={callbacks.onPresentation}>
        <div ref={stage} className="absolute inset-0 font-sans text-hud-foreground select-none">
          <div className="hud-row bottom-4">
            <Capsule
              snapshot={snapshot}
              toast={layout.inCapsuleToast}
              getAudioLevel={getAudioLevel}
              callbacks={stageCallbacks}
            />
          </div>
          <Bubbles snapshot={snapshot} layout={layout} callbacks={stageCallbacks} />
        </div>
      </VoiceInputSurfaceFrame>
      <output className="sr-only">{hudStatusText(snapshot, layout)}</output>
    </>
  )
}

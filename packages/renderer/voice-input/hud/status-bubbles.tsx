import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { useCallback, useRef, useState } from 'react'
import type { Glyph } from '#renderer/icons/glyph'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { VoiceInputComposeToolStage } from '#shared/voice-input-domain/compose-request'
import { hudPresence } from './hud-motion'
import { toolStageText } from './hud-status-text'
import { useNaturalWidth } from './use-natural-width'

const MAX_STAGE_WIDTH = 320

/** Shows what the AI is looking at. Between stages the pill animates its width and swaps its label. */
export function ToolStagePill({ stage }: { stage: VoiceInputComposeToolStage }) {
  const reducedMotion = usePrefersReducedMotion()
  const label = useRef<HTMLSpanElement>(null)
  const [width, setWidth] = useState<number>()
  const text = toolStageText(stage)
  const fitLabel = useCallback((labelWidth: number) => setWidth(Math.min(MAX_STAGE_WIDTH, labelWidth + 26)), [])
  useNaturalWidth(label, text, fitLabel)

  return (
    <m.div
      data-slot="hud-tool-stage"
      data-stage={stage}
      data-surface-kind="companion-bubble"
      className="hud-cloth hud-bubble hud-bubble-compact hud-stage-pill"
      style={{ width }}
      {...hudPresence('stage', reducedMotion)}
    >
      <AnimatePresence initial={false}>
        <m.span
          key={text}
          ref={label}
          className="w-max text-hud-muted"
          initial={reducedMotion ? false : { opacity: 0, y: 4 }}
          animate={{ opacity: 1, y: 0 }}
        >
          {text}
        </m.span>
      </AnimatePresence>
    </m.div>
  )
}

interface StatusBubbleProps {
  readonly icon: Glyph
  readonly iconColor: string
  readonly children: string
}

/** Says what the capsule has no room for, as long as it is so. */
export function StatusBubble({ icon: Icon, iconColor, children }: StatusBubbleProps) {
  const reducedMotion = usePrefersReducedMotion()
  return (
    <m.div
      role="status"
      data-surface-kind="companion-bubble"
      className="hud-cloth hud-bubble hud-bubble-compact"
      {...hudPresence('bubble', reducedMotion)}
    >
      <Icon className={`size-3.5 shrink-0 ${iconColor}`} />
      <span className="truncate text-hud-muted">{children}</span>
    </m.div>
  )
}

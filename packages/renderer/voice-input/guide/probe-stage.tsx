import { ControlIconCheck } from '#renderer/icons/control-icons'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { type KeyCapTone, ShortcutKeyCaps } from '../key-caps'
import { fnHint, isFnOnly } from './chord-text'
import type { GuidePhase } from './guide-state'

const TONES: Partial<Record<GuidePhase, KeyCapTone>> = { hold: 'preview', done: 'success', conflict: 'failure' }

interface GuideProbeStageProps {
  readonly shortcut: VoiceInputActivationShortcut
  readonly phase: GuidePhase
  readonly showFnHint?: boolean
  readonly caption?: string
}

/** The chord as large key caps that follow the real keys. */
export function GuideProbeStage({ shortcut, phase, showFnHint = true, caption }: GuideProbeStageProps) {
  const hasHint = showFnHint && isFnOnly(shortcut) && (phase === 'idle' || phase === 'no_response')
  return (
    <div className="relative flex w-full justify-center">
      <div className="relative">
        <ShortcutKeyCaps
          keys={shortcut.keys}
          size={shortcut.keys.length >= 3 ? 'large' : 'huge'}
          tone={TONES[phase]}
          capClassName={phase === 'hold' ? 'shadow-[0_0_28px] shadow-primary/35' : undefined}
        />
        {phase === 'done' && (
          <span className="absolute -end-2.5 -top-2.5 grid size-6 place-items-center rounded-full bg-success text-card">
            <ControlIconCheck className="size-4" />
          </span>
        )}
      </div>
      <p className="absolute top-full mt-5 max-w-72 text-center text-row text-muted-foreground">
        {hasHint ? fnHint() : caption}
      </p>
    </div>
  )
}

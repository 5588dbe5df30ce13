import { useEffect, useRef, useState } from 'react'
import { InterfaceIconArrowLeft } from '#renderer/icons/interface-icons'
import { uiBack } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-try'
import { Button } from '#renderer/ui/button'
import { useVoiceInputSettings } from '#renderer/voice-input/settings/voice-input-settings'
import { formatActivationShortcut } from '#renderer/voice-input/shortcut-labels'
import { useVoiceInputSnapshot } from '#renderer/voice-input/snapshot/voice-input-snapshots'
import { isRecordingLike } from '#shared/voice-input-domain/session-selectors'
import { DictationKey } from './dictation-key'
import { MicrophoneMeter } from './microphone-meter'

interface TryStageProps {
  /** The stage is in view; else nothing in it can be reached. */
  readonly isOpen: boolean
  readonly onBack: () => void
  readonly onFinish: () => void
}

function Script() {
  return (
    <section className="text-row text-muted-foreground">
      <h2 className="text-xs text-subtle-foreground">{m.voiceTryReadAloud()}</h2>
      <p className="mt-1">{m.voiceTryLineGreeting()}</p>
      <p>
        <strong className="font-semibold text-foreground">{m.voiceTryLinePlan()}</strong>
      </p>
      <p>{m.voiceTryLineAdvice()}</p>
    </section>
  )
}

/** A first dictation, into a field of our own. */
export function TryStage({ isOpen, onBack, onFinish }: TryStageProps) {
  const { sessionKind } = useVoiceInputSnapshot()
  const { dictationShortcut } = useVoiceInputSettings()
  const [text, setText] = useState('')
  const field = useRef<HTMLTextAreaElement>(null)
  const isHeld = isRecordingLike(sessionKind)
  const isTried = text.trim() !== ''

  // Dictated text goes to the focused element.
  useEffect(() => {
    if (isOpen) field.current?.focus({ preventScroll: true })
  }, [isOpen])

  return (
    <div inert={!isOpen} className="flex w-1/2 shrink-0 flex-col justify-center px-16 pb-10">
      <div className="mb-6 flex items-center">
        <Button variant="ghost" size="icon" aria-label={uiBack()} title={uiBack()} onClick={onBack}>
          <InterfaceIconArrowLeft />
        </Button>
        <h1 className="flex-1 text-center font-serif text-xl font-semibold">
          {m.voiceTryTitle({ keys: formatActivationShortcut(dictationShortcut) })}
        </h1>
        <Button
          inert={!isTried}
          className={`transition-opacity duration-panel ${isTried ? '' : 'opacity-0'}`}
          onClick={onFinish}
        >
          {m.voiceTryDone()}
        </Button>
      </div>
      <textarea
        ref={field}
        value={text}
        onChange={(event) => setText(event.target.value)}
        aria-label={m.voiceTryField()}
        placeholder={m.voiceTryPlaceholder()}
        className="h-49 resize-none rounded-xl border border-input/40 bg-card p-4 text-read outline-ring placeholder:text-subtle-foreground focus-visible:outline-2"
      />
      <div className="mt-4 flex items-start gap-4">
        <div className="flex flex-1 items-center gap-2">
          <DictationKey shortcut={dictationShortcut} isPressed={isHeld} />
          <MicrophoneMeter isHeld={isHeld} />
        </div>
        <Script />
      </div>
    </div>
  )
}

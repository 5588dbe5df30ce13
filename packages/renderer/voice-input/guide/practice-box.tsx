import { type RefObject, useEffect, useId } from 'react'
import { guideDictPlaceholder, guidePracticeText } from '#renderer/messages/voice-input-guide'
import { voiceHistoryDeepPolish } from '#renderer/messages/voice-input-history'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Switch } from '#renderer/ui/switch'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { formatActivationShortcut } from '../shortcut-labels'
import type { VoiceGuideEvent, VoiceGuideState } from './guide-state'

const BOX = [
  'field-sizing-content max-h-100 w-full resize-none rounded-xl bg-card p-5 font-serif text-lg/6.5 shadow-raised',
  'outline-ring/60 transition-colors duration-panel focus:outline-2',
  'placeholder:font-sans placeholder:text-sm placeholder:text-subtle-foreground',
].join(' ')

interface PracticeBoxProps {
  readonly state: VoiceGuideState
  readonly chord: VoiceInputActivationShortcut
  readonly box: RefObject<HTMLTextAreaElement | null>
  readonly dispatch: (event: VoiceGuideEvent) => void
}

function PolishSwitchRow({ state, dispatch }: Pick<PracticeBoxProps, 'state' | 'dispatch'>) {
  const { completed, phase, toggled, polishOn } = state
  const id = useId()
  const isHidden = !completed.includes('dict')
  const isHint = !toggled && (phase === 'done' || phase === 'polish-failed')
  return (
    <div
      data-hint={isHint || undefined}
      className={joinClassNames(
        'flex h-11 items-center justify-between rounded-lg bg-card px-4 shadow-card ring-primary/50 transition-[opacity,translate] duration-enter ease-out data-hint:ring-2',
        isHidden && 'invisible opacity-0 motion-safe:-translate-y-2',
      )}
    >
      <label htmlFor={id} className="flex-1 cursor-pointer text-row font-medium">
        {voiceHistoryDeepPolish()}
      </label>
      <Switch
        id={id}
        checked={polishOn}
        disabled={phase === 'polishing'}
        onCheckedChange={() => dispatch({ type: 'toggle-polish' })}
      />
    </div>
  )
}

/** The real voice keyboard types into this field, as it would into any other application. */
export function PracticeBox({ state, chord, box, dispatch }: PracticeBoxProps) {
  const { step, phase } = state
  const isRewrite = step === 'rewrite'

  // The rewrite starts with the whole draft selected.
  useEffect(() => {
    const field = box.current
    field?.focus()
    field?.setSelectionRange(isRewrite ? 0 : field.value.length, field.value.length)
  }, [box, isRewrite])

  function reportSelection({ value, selectionStart, selectionEnd }: HTMLTextAreaElement): void {
    dispatch({
      type: 'selection-changed',
      hasSelection: selectionEnd > selectionStart,
      selectedText: value.slice(selectionStart, selectionEnd),
    })
  }

  const isPending = !isRewrite && (phase === 'think' || phase === 'polishing')
  return (
    <div className="flex w-full flex-col gap-3">
      <textarea
        ref={box}
        value={isRewrite ? state.rewriteValue : state.dictValue}
        readOnly={phase === 'polishing'}
        spellCheck={false}
        aria-label={guidePracticeText()}
        placeholder={isRewrite ? undefined : guideDictPlaceholder({ keys: formatActivationShortcut(chord) })}
        className={joinClassNames(BOX, isRewrite ? 'min-h-58' : 'min-h-44', isPending && 'text-subtle-foreground')}
        onChange={(event) => dispatch({ type: 'text-changed', value: event.target.value })}
        onSelect={(event) => reportSelection(event.currentTarget)}
      />
      {!isRewrite && <PolishSwitchRow state={state} dispatch={dispatch} />}
    </div>
  )
}

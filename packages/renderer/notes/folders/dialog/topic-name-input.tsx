import {
  type ChangeEvent,
  type ClipboardEvent,
  type CompositionEvent,
  type Ref,
  useEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { insertLimitedTopicText } from '#renderer/data/folders/topic-repository'
import { topicNameCut, topicNameTooLong } from '#renderer/messages/topic-dialog'
import { FIELD_LOOK } from '#renderer/ui/field-look'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { MAX_TOPIC_NAME_LENGTH as LIMIT } from '#shared/note-domain/limits'

const COUNTER_FROM = 40
const NOTICE_MS = 3000

interface TopicNameInputProps {
  id: string
  value: string
  placeholder: string
  isInvalid: boolean
  ref: Ref<HTMLInputElement>
  onValueChange(value: string): void
}

/** Refuses typing beyond the limit, and cuts pasted or composed text to fit. */
export function TopicNameInput({ id, value, isInvalid, onValueChange, ...props }: TopicNameInputProps) {
  // What an input method shows before it commits; null outside a composition.
  const [composed, setComposed] = useState<string | null>(null)
  const [wasCut, setWasCut] = useState(false)
  const selection = useRef({ start: 0, end: 0 })

  useEffect(() => {
    if (!wasCut) return
    const timer = setTimeout(() => setWasCut(false), NOTICE_MS)
    return () => clearTimeout(timer)
  }, [wasCut])

  function rememberSelection({ currentTarget: field }: { currentTarget: HTMLInputElement }): void {
    if (composed === null) selection.current = { start: field.selectionStart ?? 0, end: field.selectionEnd ?? 0 }
  }

  function restore(field: HTMLInputElement): void {
    field.value = value
    field.setSelectionRange(selection.current.start, selection.current.end)
  }

  function insert(field: HTMLInputElement, text: string): void {
    const result = insertLimitedTopicText(value, selection.current.start, selection.current.end, text)
    flushSync(() => {
      setComposed(null)
      setWasCut(result?.truncated ?? text !== '')
      if (result !== null) onValueChange(result.value)
    })
    if (result === null) restore(field)
    else field.setSelectionRange(result.caret, result.caret)
  }

  function onChange({ target: field }: ChangeEvent<HTMLInputElement>): void {
    if (composed !== null) {
      setComposed(field.value)
      return
    }
    setWasCut(false)
    // A stored name that is too long can still be shortened.
    if (field.value.length <= LIMIT || field.value.length < value.length) onValueChange(field.value)
    else restore(field)
  }

  function onPaste(event: ClipboardEvent<HTMLInputElement>): void {
    event.preventDefault()
    if (composed !== null) return
    rememberSelection(event)
    insert(event.currentTarget, event.clipboardData.getData('text/plain').replace(/\s*[\r\n]\s*/g, ' '))
  }

  function onCompositionStart(event: CompositionEvent<HTMLInputElement>): void {
    rememberSelection(event)
    setComposed(value)
  }

  function onCompositionEnd({ currentTarget: field }: CompositionEvent<HTMLInputElement>): void {
    const { start, end } = selection.current
    insert(field, field.value.slice(start, field.value.length - (value.length - end)))
  }

  const isOverLimit = value.length > LIMIT
  const hasCounter = value.length >= COUNTER_FROM || wasCut
  return (
    <div className="min-w-0 flex-1">
      <input
        {...props}
        {...{ id, onChange, onPaste, onCompositionStart, onCompositionEnd }}
        value={composed ?? value}
        autoComplete="off"
        aria-invalid={isInvalid || isOverLimit}
        aria-describedby={hasCounter ? `${id}-limit` : undefined}
        className={joinClassNames(FIELD_LOOK, 'h-10 w-full bg-muted px-3 text-sm')}
        onBeforeInput={rememberSelection}
      />
      {hasCounter && (
        <p id={`${id}-limit`} aria-live="polite" className="mt-1.5 flex gap-2 text-xs text-subtle-foreground">
          <span className={isOverLimit ? 'text-destructive' : undefined}>
            {isOverLimit ? topicNameTooLong() : wasCut && topicNameCut()}
          </span>
          <span className={joinClassNames('ms-auto tabular-nums', value.length >= LIMIT && 'text-destructive')}>
            {value.length}/{LIMIT}
          </span>
        </p>
      )}
    </div>
  )
}

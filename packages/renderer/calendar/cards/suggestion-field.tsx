import { autoUpdate, flip, offset, shift, useFloating } from '@floating-ui/react-dom'
import { type ComponentProps, type KeyboardEvent, type ReactNode, useEffect, useId, useState } from 'react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { MENU_ROW, POPUP_SURFACE } from '#renderer/ui/popup-look'

interface Suggestion {
  readonly key: string
  readonly content: ReactNode
  readonly selected?: boolean
  choose(): void
}

interface SuggestionFieldProps extends Omit<ComponentProps<'input'>, 'onChange' | 'onBlur'> {
  suggestions: readonly Suggestion[]
  onType: (text: string) => void
  /** Enter without a highlighted suggestion, or leaving the field. */
  onCommit?: () => void
}

/** A text field with a list beneath it. Any text can be typed; the focus never leaves the field. */
export function SuggestionField({ suggestions, onType, onCommit, onClick, ...input }: SuggestionFieldProps) {
  const id = useId()
  const [isWanted, setWanted] = useState(false)
  const [highlighted, setHighlighted] = useState<number | null>(null)
  const isOpen = isWanted && suggestions.length > 0
  const selectedIndex = suggestions.findIndex(({ selected }) => selected)
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement: 'bottom-start',
    middleware: [offset(4), flip({ boundary: document.body }), shift({ boundary: document.body, padding: 8 })],
    whileElementsMounted: autoUpdate,
  })

  useEffect(() => {
    const list = isOpen ? refs.floating.current : null
    const row = list?.children[highlighted ?? selectedIndex]
    if (list && row instanceof HTMLElement) list.scrollTop = row.offsetTop - (list.clientHeight - row.offsetHeight) / 2
  }, [isOpen, highlighted, selectedIndex, refs])

  function close(then?: () => void): void {
    setWanted(false)
    setHighlighted(null)
    then?.()
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault()
      const next = (highlighted ?? selectedIndex) + (event.key === 'ArrowDown' ? 1 : -1)
      setHighlighted(Math.min(suggestions.length - 1, Math.max(0, next)))
      setWanted(true)
    } else if (event.key === 'Enter') {
      close(suggestions[highlighted ?? -1]?.choose ?? onCommit)
    } else if (event.key === 'Escape' && isOpen) {
      event.preventDefault()
      event.stopPropagation()
      close()
    }
  }

  return (
    <>
      <input
        {...input}
        ref={refs.setReference}
        role="combobox"
        autoComplete="off"
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        aria-activedescendant={isOpen && highlighted !== null ? `${id}-${highlighted}` : undefined}
        onKeyDown={onKeyDown}
        onBlur={() => close(onCommit)}
        onClick={(event) => {
          setWanted(true)
          onClick?.(event)
        }}
        onChange={({ target }) => {
          setWanted(true)
          setHighlighted(null)
          onType(target.value)
        }}
      />
      {isOpen && (
        <div
          ref={refs.setFloating}
          id={id}
          role="listbox"
          aria-label={input['aria-label']}
          tabIndex={-1}
          data-open=""
          style={floatingStyles}
          onMouseDown={keepFocus}
          className={`${POPUP_SURFACE} z-(--cal-z-timelist) max-h-56 w-max max-w-80 min-w-32 overflow-y-auto p-1 text-row tabular-nums`}
        >
          {suggestions.map(({ key, content, selected, choose }, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled by the field
            <div
              key={key}
              id={`${id}-${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={selected ?? false}
              data-highlighted={index === highlighted ? '' : undefined}
              onClick={() => close(choose)}
              className={`${MENU_ROW} hover:bg-accent aria-selected:font-semibold`}
            >
              {content}
            </div>
          ))}
        </div>
      )}
    </>
  )
}

import { type ComponentProps, type FocusEvent, type MouseEvent, useState } from 'react'

/**
 * The browser takes the focus from a button that is disabled, even when its own press has done that. With these props
 * it keeps the focus until the user moves on: until then, it only looks and sounds disabled, and does nothing.
 */
export function useKeptFocus({ disabled, onFocus, onBlur, ...props }: ComponentProps<'button'>) {
  const [isFocused, setFocused] = useState(false)
  const isKept = disabled && isFocused
  return {
    ...props,
    ...(isKept && { 'aria-disabled': true, onClick: (event: MouseEvent) => event.preventDefault() }),
    disabled: disabled && !isFocused,
    onFocus(event: FocusEvent<HTMLButtonElement>) {
      setFocused(true)
      onFocus?.(event)
    },
    onBlur(event: FocusEvent<HTMLButtonElement>) {
      // It is still the active element when only its window has lost the focus.
      setFocused(document.activeElement === event.currentTarget)
      onBlur?.(event)
    },
  }
}

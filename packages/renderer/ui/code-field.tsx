/*
 * Lays out a one-time code as a row of single-character boxes under one field root. The root takes
 * the remaining props and cleans what is typed or pasted with toDigits, while the label names the
 * first box and the later ones are named by their position.
 */
import { OTPField } from '@base-ui/react/otp-field'
import { useId } from 'react'
import { uiCodeDigit } from '#renderer/messages/ui'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

interface CodeFieldProps extends PrimitiveProps<typeof OTPField.Root> {
  /** Read out with the first box. */
  label: string
  /**
   * Goes to the first box and not to the root, as only one box can have the focus.
   */
  autoFocus?: boolean
}

/** An input method can type full-width digits. */
const toDigits = (value: string) => value.normalize('NFKC').replace(/\D/g, '')

/** A field for a one-time code, one box a digit. A pasted code fills all of them. */
export function CodeField({ label, length, className, autoFocus, ...props }: CodeFieldProps) {
  const id = useId()
  // Counts from 1 because the numbers are read out: a length of 6 gives 1 to 6.
  const positions = Array.from({ length }, (_, index) => index + 1)
  // With validationType "none" the filtering is left to toDigits. It normalizes first, since \D
  // also matches full-width digits and would remove them before they became plain ones.
  return (
    <OTPField.Root
      id={id}
      data-slot="code-field"
      length={length}
      validationType="none"
      normalizeValue={toDigits}
      inputMode="numeric"
      className={joinClassNames('flex justify-center gap-2', className)}
      {...props}
    >
      <label htmlFor={id} className="sr-only">
        {label}
      </label>
      {positions.map((position) => (
        <OTPField.Input
          key={position}
          autoFocus={autoFocus && position === 1}
          placeholder="–"
          aria-label={position === 1 ? undefined : uiCodeDigit({ position, length })}
          className={joinClassNames(
            FIELD_LOOK,
            'h-14 w-12 min-w-0 rounded-lg bg-card text-center text-xl tabular-nums focus:border-ring focus:placeholder:text-transparent',
          )}
        />
      ))}
    </OTPField.Root>
  )
}

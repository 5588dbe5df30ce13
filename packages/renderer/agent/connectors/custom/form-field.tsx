import type { ReactNode } from 'react'
import { fieldOptional } from '#renderer/messages/connectors'

interface CustomConnectorFieldProps {
  /** Of the control. */
  readonly id: string
  readonly label: string
  readonly optional?: boolean
  readonly helper?: ReactNode
  readonly children: ReactNode
}

export function CustomConnectorField({ id, label, optional, helper, children }: CustomConnectorFieldProps) {
  return (
    <div className="flex flex-col gap-1.5">
      <label htmlFor={id} className="text-xs font-medium">
        {label}
        {optional && <span className="font-normal text-muted-foreground"> · {fieldOptional()}</span>}
      </label>
      {children}
      {helper}
    </div>
  )
}

interface HelperTextProps {
  readonly id: string
  readonly isError?: boolean
  readonly children: ReactNode
}

export function CustomConnectorHelperText({ id, isError, children }: HelperTextProps) {
  return (
    <p id={id} className={isError ? 'text-xs text-destructive' : 'text-xs text-muted-foreground'}>
      {children}
    </p>
  )
}

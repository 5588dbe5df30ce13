import type { ReactNode } from 'react'
import { Button } from '#renderer/ui/button'

interface SignInButtonProps {
  readonly label: string
  readonly icon?: ReactNode
  readonly variant?: 'oauth' | 'primary'
  readonly onClick?: () => void
  readonly disabled?: boolean
  readonly type?: 'button' | 'submit'
}

export function SignInButton({ label, icon, variant = 'oauth', ...props }: SignInButtonProps) {
  return (
    <Button
      variant={variant === 'primary' ? 'default' : 'outline'}
      className="relative h-10 w-full rounded-lg px-10 text-sm"
      {...props}
    >
      {icon && <span className="absolute inset-s-3.5 size-4">{icon}</span>}
      {label}
    </Button>
  )
}

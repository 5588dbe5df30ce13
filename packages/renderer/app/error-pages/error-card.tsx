import type { ReactNode } from 'react'

interface ErrorCardProps {
  readonly icon?: ReactNode
  readonly title?: string
  readonly message: string
  readonly action?: ReactNode
}

export const PILL = 'rounded-full px-4'

export function ErrorCard({ icon, title, message, action }: ErrorCardProps) {
  return (
    <div role="alert" className="flex flex-col items-center gap-2 text-center">
      {icon}
      {title && <h1 className="mt-3 font-serif text-2xl font-semibold text-balance">{title}</h1>}
      <p className="text-sm text-pretty text-muted-foreground">{message}</p>
      {action && <div className="mt-4 flex flex-wrap items-center justify-center gap-2">{action}</div>}
    </div>
  )
}

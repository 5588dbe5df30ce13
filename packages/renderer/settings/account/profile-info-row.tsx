import type { ReactNode } from 'react'

interface ProfileInfoRowProps {
  readonly label: string
  readonly value?: string
  readonly action?: ReactNode
}

export function ProfileInfoRow({ label, value, action }: ProfileInfoRowProps) {
  return (
    <div className="box-content flex h-12 items-center gap-4 border-border py-1 not-first:border-t">
      <div className="min-w-0 flex-1">
        <div className="truncate text-row font-medium">{label}</div>
        {value && (
          <div title={value} className="truncate text-xs text-muted-foreground">
            {value}
          </div>
        )}
      </div>
      {action && <div className="flex shrink-0 items-center gap-2">{action}</div>}
    </div>
  )
}

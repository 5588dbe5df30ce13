import type { ReactElement } from 'react'
import { SharedTooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'

export function RailTooltip({ label, children }: { label: string; children: ReactElement }) {
  return (
    <SharedTooltip>
      <TooltipTrigger asChild>{children}</TooltipTrigger>
      <TooltipContent side="right" sideOffset={8}>
        {label}
      </TooltipContent>
    </SharedTooltip>
  )
}

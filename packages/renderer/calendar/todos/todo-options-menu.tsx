import type { ReactNode } from 'react'
import { InterfaceIconMore } from '#renderer/icons/interface-icons'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'

export function TodoOptionsMenu({ label, children }: { label: string; children: ReactNode }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} />}>
        <InterfaceIconMore className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" sideOffset={6} className="min-w-40">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

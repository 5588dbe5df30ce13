import type { ComponentProps } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useKeptFocus } from '#renderer/ui/keep-focus'

const LOOK = [
  'app-no-drag grid size-6 shrink-0 place-items-center rounded-md text-muted-foreground [&_svg]:size-4.5',
  'transition-colors duration-panel hover:bg-foreground/7 hover:text-foreground',
  'outline-ring -outline-offset-2 focus-visible:outline-2',
  'disabled:pointer-events-none disabled:opacity-40 aria-disabled:pointer-events-none aria-disabled:opacity-40',
].join(' ')

export function HeaderIconButton({ label, className, ...props }: ComponentProps<'button'> & { label: string }) {
  const look = { 'aria-label': label, 'data-tip': label, className: joinClassNames(LOOK, className) }
  return <button type="button" {...look} {...useKeptFocus(props)} />
}

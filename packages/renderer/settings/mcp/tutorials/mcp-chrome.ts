import { joinClassNames } from '#renderer/ui/join-class-names'

/** The shared look of the buttons around connecting outside programs. */
export function mcpButtonClassNames(className?: string): string {
  return joinClassNames(
    'rounded-md outline-ring transition-[background-color,color,scale] duration-150 ease-out select-none',
    'focus-visible:outline-2 focus-visible:outline-offset-2 active:scale-96',
    'motion-reduce:transition-none motion-reduce:active:scale-100',
    'disabled:pointer-events-none disabled:opacity-50 [@media(hover:hover)]:hover:bg-foreground/7',
    className,
  )
}

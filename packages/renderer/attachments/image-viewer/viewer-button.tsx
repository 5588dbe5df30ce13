import type { ComponentProps } from 'react'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'

/** The viewer is dark in both themes. */
export function ViewerButton({ className, ...props }: ComponentProps<typeof Button>) {
  return (
    <Button
      variant="ghost"
      size="icon-lg"
      className={joinClassNames(
        'bg-hud/70 text-hud-foreground outline-white hover:bg-hud-line hover:text-white',
        className,
      )}
      {...props}
    />
  )
}

import type { ComponentProps } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconChevronLeft } from '#renderer/icons/interface-icons'
import { uiBack, uiClose } from '#renderer/messages/ui'
import { Button } from './button'
import { joinClassNames } from './join-class-names'

/** The band along the top of a page or pane, by which the window can be moved. */
export function SurfaceHeader({ className, ...props }: ComponentProps<'header'>) {
  return (
    <header
      data-slot="surface-header"
      data-workspace-window-header=""
      className={joinClassNames('app-drag-region flex h-12 shrink-0 items-center gap-2 ps-4 pe-3', className)}
      {...props}
    />
  )
}

export function SurfaceHeaderTitle({ className, ...props }: ComponentProps<'h1'>) {
  return <h1 className={joinClassNames('min-w-0 truncate text-row font-semibold', className)} {...props} />
}

export function SurfaceHeaderActions({ className, ...props }: ComponentProps<'div'>) {
  return <div className={joinClassNames('ms-auto flex shrink-0 items-center gap-1', className)} {...props} />
}

export function SurfaceHeaderIconButton({ className, ...props }: ComponentProps<typeof Button>) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      className={joinClassNames("app-no-drag [&_svg:not([class*='size-'])]:size-4.5", className)}
      {...props}
    />
  )
}

export function SurfaceHeaderBackButton(props: ComponentProps<typeof Button>) {
  return (
    <SurfaceHeaderIconButton aria-label={uiBack()} {...props}>
      <InterfaceIconChevronLeft />
    </SurfaceHeaderIconButton>
  )
}

export function SurfaceHeaderCloseButton(props: ComponentProps<typeof Button>) {
  return (
    <SurfaceHeaderIconButton aria-label={uiClose()} {...props}>
      <ControlIconClose />
    </SurfaceHeaderIconButton>
  )
}

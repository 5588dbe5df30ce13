import type { ComponentProps } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'

type DivProps = ComponentProps<'div'>

interface AttachmentProps extends DivProps {
  state?: 'idle' | 'uploading' | 'processing' | 'error' | 'done'
  size?: 'default' | 'sm'
  orientation?: 'horizontal' | 'vertical'
}

/** A file as a small card: media, then a title over a description, then actions. */
export function Attachment({
  state = 'done',
  size = 'default',
  orientation = 'horizontal',
  className,
  ...props
}: AttachmentProps) {
  return (
    <div
      data-slot="attachment"
      data-state={state}
      data-size={size}
      data-orientation={orientation}
      className={joinClassNames(
        'group/attachment relative flex min-w-0 gap-2 rounded-lg border border-border bg-card data-[state=error]:border-destructive/40',
        orientation === 'horizontal' ? 'items-center' : 'flex-col',
        size === 'sm' ? 'p-1' : 'p-2',
        className,
      )}
      {...props}
    />
  )
}

export function AttachmentMedia({ variant = 'icon', className, ...props }: DivProps & { variant?: 'icon' | 'image' }) {
  return (
    <div
      data-slot="attachment-media"
      data-variant={variant}
      className={joinClassNames(
        'relative grid size-9 shrink-0 place-items-center overflow-hidden rounded-md bg-muted text-muted-foreground *:[img]:size-full *:[img]:min-h-0 *:[img]:object-cover',
        'group-data-[state=error]/attachment:bg-destructive-tint/10 group-data-[state=error]/attachment:text-destructive',
        className,
      )}
      {...props}
    />
  )
}

export function AttachmentContent({ className, ...props }: DivProps) {
  return <div data-slot="attachment-content" className={joinClassNames('min-w-0 flex-1', className)} {...props} />
}

export function AttachmentTitle({ className, ...props }: DivProps) {
  const shimmer = 'motion-safe:group-[[data-state=uploading],[data-state=processing]]/attachment:animate-pulse'
  return (
    <div
      data-slot="attachment-title"
      className={joinClassNames('truncate text-xs font-medium', shimmer, className)}
      {...props}
    />
  )
}

export function AttachmentDescription({ className, ...props }: DivProps) {
  const look =
    'truncate text-xs text-muted-foreground tabular-nums group-data-[state=error]/attachment:text-destructive'
  return <div data-slot="attachment-description" className={joinClassNames(look, className)} {...props} />
}

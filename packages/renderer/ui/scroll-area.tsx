import { ScrollArea as BaseScrollArea } from '@base-ui/react/scroll-area'
import type { CSSProperties, Ref } from 'react'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

interface ScrollAreaProps extends PrimitiveProps<typeof BaseScrollArea.Root> {
  /** The content has no controls. Then the keyboard reaches and scrolls the area itself. */
  isText?: boolean
  viewportClassName?: string
  viewportStyle?: CSSProperties
  /** The element that scrolls. */
  viewportRef?: Ref<HTMLDivElement>
  /** Names what scrolls. Without it, the router gives its position also to what takes its place on the next page. */
  scrollId?: string
  scrollbarClassName?: string
  thumbClassName?: string
}

/** Scrolls with a bar that overlays the content and shows only while it is of use. */
export function ScrollArea({
  isText,
  viewportClassName,
  viewportStyle,
  viewportRef,
  scrollId,
  scrollbarClassName,
  thumbClassName,
  className,
  children,
  ...props
}: ScrollAreaProps) {
  return (
    <BaseScrollArea.Root
      data-slot="scroll-area"
      className={joinClassNames('group/scroll relative', className)}
      {...props}
    >
      <BaseScrollArea.Viewport
        ref={viewportRef}
        data-slot="scroll-area-viewport"
        data-scroll-restoration-id={scrollId}
        // Otherwise it is a stop for Tab before its controls, at which screen readers read all of it.
        {...(!isText && { tabIndex: undefined })}
        style={viewportStyle}
        // Positioned, or what is hidden from sight inside it would lengthen the page.
        className={joinClassNames('relative size-full rounded-[inherit] outline-none', viewportClassName)}
      >
        {children}
      </BaseScrollArea.Viewport>
      <ScrollBar className={scrollbarClassName} thumbClassName={thumbClassName} />
      <BaseScrollArea.Corner />
    </BaseScrollArea.Root>
  )
}

const BAR = [
  'app-no-drag group/bar flex touch-none p-0.5 select-none',
  'data-[orientation=vertical]:h-full data-[orientation=vertical]:w-2 data-[orientation=horizontal]:h-2 data-[orientation=horizontal]:w-full data-[orientation=horizontal]:flex-col',
  'opacity-0 transition-opacity duration-300 ease-out',
  'data-scrolling:opacity-100 data-scrolling:duration-75 hover:opacity-100 hover:duration-75',
  'group-has-[[data-slot=scroll-area-viewport]:focus-visible]/scroll:opacity-100',
].join(' ')

const THUMB = [
  'relative flex-1 rounded-full bg-foreground/10 transition-colors duration-panel group-hover/bar:bg-foreground/20',
  'dark:bg-white/12 dark:group-hover/bar:bg-white/24',
  'group-has-[[data-slot=scroll-area-viewport]:focus-visible]/scroll:bg-foreground/60',
].join(' ')

interface ScrollBarProps extends PrimitiveProps<typeof BaseScrollArea.Scrollbar> {
  thumbClassName?: string
}

export function ScrollBar({ orientation = 'vertical', thumbClassName, className, ...props }: ScrollBarProps) {
  return (
    <BaseScrollArea.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      className={joinClassNames(BAR, className)}
      {...props}
    >
      <BaseScrollArea.Thumb data-slot="scroll-area-thumb" className={joinClassNames(THUMB, thumbClassName)} />
    </BaseScrollArea.Scrollbar>
  )
}

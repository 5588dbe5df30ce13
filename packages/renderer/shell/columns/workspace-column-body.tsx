import type { CSSProperties, ReactNode } from 'react'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import { joinClassNames } from '#renderer/ui/join-class-names'

interface WorkspaceColumnBodyProps {
  open: boolean
  width: number
  /** The edge of the column at which the content stays while the column's width changes. */
  anchor?: 'start' | 'end'
  /** Releasing the drag now would close the column. */
  closing?: boolean
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** Keeps a column's content at its last open width, so that it is clipped instead of reflowed while the column moves. */
export function WorkspaceColumnBody(props: WorkspaceColumnBodyProps) {
  const { open, anchor = 'start', className, style, children } = props
  const width = useRetainedValue(open ? props.width : null) ?? props.width
  const closing = useRetainedValue(open ? props.closing === true : null)
  return (
    <div className="relative size-full overflow-clip">
      <div
        data-column-body=""
        data-anchor={anchor}
        data-column-closed={open ? undefined : ''}
        data-closing={closing ? '' : undefined}
        style={{ ...style, width }}
        className={joinClassNames(
          'absolute inset-y-0 flex flex-col transition-opacity duration-panel data-closing:opacity-40',
          anchor === 'end' ? 'right-0' : 'left-0',
          className,
        )}
      >
        {children}
      </div>
    </div>
  )
}

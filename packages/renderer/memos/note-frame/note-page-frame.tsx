import type { CSSProperties, ReactNode, Ref } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'

interface NotePageChrome {
  readonly pageClassName?: string
  readonly cardClassName?: string
  readonly cardAttributes?: Readonly<Record<`data-${string}`, string | undefined>>
  readonly cardStyle?: CSSProperties
  readonly bodyInert?: boolean
  /** Follows the body. It may position itself over it. */
  readonly footer?: ReactNode
  readonly overlay?: ReactNode
}

interface NotePageFrameProps {
  ref?: Ref<HTMLDivElement>
  chrome?: NotePageChrome
  header: ReactNode
  children: ReactNode
}

/** The frame that notes and recordings share: a header over a body that takes the remaining height. */
export function NotePageFrame({ ref, chrome = {}, header, children }: NotePageFrameProps) {
  return (
    <div
      ref={ref}
      data-slot="note-page"
      className={joinClassNames('relative flex min-h-0 min-w-0 flex-1', chrome.pageClassName)}
    >
      <div
        {...chrome.cardAttributes}
        style={chrome.cardStyle}
        className={joinClassNames('relative flex min-h-0 min-w-0 flex-1 flex-col', chrome.cardClassName)}
      >
        {header}
        <div className="flex min-h-0 flex-1 flex-col" inert={chrome.bodyInert}>
          {children}
        </div>
        {chrome.footer}
      </div>
      {chrome.overlay}
    </div>
  )
}

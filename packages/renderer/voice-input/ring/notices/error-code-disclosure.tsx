import { type ComponentProps, useId, useState } from 'react'
import { ringErrorCode, ringHideCode, ringShowCode } from '#renderer/messages/ring'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'

interface RingErrorCodeDisclosureProps extends ComponentProps<'button'> {
  readonly code: RingErrorCode | null
}

/** Shows the code behind an error text to whoever asks for it. */
export function RingErrorCodeDisclosure({ code, className, ...props }: RingErrorCodeDisclosureProps) {
  const [isExpanded, setExpanded] = useState(false)
  const codeId = useId()
  if (code === null) return null
  return (
    <>
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={codeId}
        className={joinClassNames(
          'relative rounded-sm text-xs/4.25 text-muted-foreground underline underline-offset-3 outline-ring after:absolute after:-inset-y-1 after:inset-x-0 hover:text-foreground focus-visible:outline-2',
          className,
        )}
        onClick={() => setExpanded(!isExpanded)}
        {...props}
      >
        {isExpanded ? ringHideCode() : ringShowCode()}
      </button>
      {isExpanded && (
        <div
          id={codeId}
          data-slot="ring-error-code"
          className="font-mono text-2xs/4.25 break-all text-muted-foreground"
        >
          {ringErrorCode({ code })}
        </div>
      )}
    </>
  )
}

import { useId, useState } from 'react'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { errorDetails } from '#renderer/messages/error-pages'
import { joinClassNames } from '#renderer/ui/join-class-names'

/** The error's own message, for whoever wants to pass it on. The panel floats, so that the card above does not move. */
export function ErrorDetailsDisclosure({ message }: { message: string }) {
  const [isOpen, setOpen] = useState(false)
  const panelId = useId()
  return (
    <div className="relative mt-5">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={panelId}
        onClick={() => setOpen(!isOpen)}
        className="flex h-7 w-full items-center justify-center gap-1 rounded-md text-xs text-muted-foreground outline-ring hover:text-foreground focus-visible:outline-2"
      >
        {errorDetails()}
        <InterfaceIconChevronDown
          className={joinClassNames('size-3.5 transition-[rotate] duration-200', isOpen && 'rotate-180')}
        />
      </button>
      <pre
        id={panelId}
        className={joinClassNames(
          'absolute inset-x-0 top-8 max-h-[min(12rem,50dvh-11.5rem)] overflow-auto rounded-lg border border-border bg-card p-3',
          'font-mono text-xs wrap-anywhere whitespace-pre-wrap select-text',
          'transition-[opacity,translate,visibility] duration-200 ease-[cubic-bezier(0.16,1,0.3,1)]',
          !isOpen && 'invisible opacity-0 motion-safe:-translate-y-1',
        )}
      >
        {message}
      </pre>
    </div>
  )
}

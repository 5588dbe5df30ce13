import type { ReactNode } from 'react'
import { InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import * as m from '#renderer/messages/note-page'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'

const GROUND = 'mt-2 rounded-md bg-warning-mark/12 px-2.5 py-1.5 text-xs text-warning'

/** One line about a text that is not saved, with what can be done about it. */
export function DraftNotice({ text, children }: { text: string; children: ReactNode }) {
  return (
    <div className={`${GROUND} flex items-center gap-2`}>
      <StatusIconWarning className="size-3.5 shrink-0" />
      <p role="status" className="min-w-0 flex-1">
        {text}
      </p>
      {children}
    </div>
  )
}

interface DraftSectionProps {
  title: string
  defaultOpen?: boolean
  children: ReactNode
}

/** A notice that unfolds to show texts. */
export function DraftSection({ title, defaultOpen, children }: DraftSectionProps) {
  return (
    <Collapsible defaultOpen={defaultOpen} className={GROUND}>
      <CollapsibleTrigger className="group/section flex min-h-6 w-full items-center gap-2 text-start font-medium">
        <InterfaceIconChevronRight className="size-3.5 shrink-0 transition-transform group-data-panel-open/section:rotate-90" />
        {title}
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="flex flex-col items-end gap-2 py-1.5">{children}</div>
      </CollapsibleContent>
    </Collapsible>
  )
}

export function DraftText({ label, text, children }: { label: string; text: string; children?: ReactNode }) {
  return (
    <figure aria-label={label} className="w-full rounded-md bg-card px-3 pt-1.5 pb-2.5 text-foreground shadow-card">
      <figcaption className="flex min-h-7 items-center justify-between gap-2 text-muted-foreground">
        {label}
        {children}
      </figcaption>
      <pre className="max-h-48 overflow-y-auto font-sans text-row wrap-anywhere whitespace-pre-wrap select-text">
        {text.trim() || <span className="text-subtle-foreground">{m.draftEmptyText()}</span>}
      </pre>
    </figure>
  )
}

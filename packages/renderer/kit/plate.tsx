/*
 * Provides the card and the labelled line from which the other plates of the kit are built.
 */
import type { ReactNode } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'

interface PlateProps {
  title: string
  children: ReactNode
  className?: string
}

/** One group of specimens. */
export function Plate({ title, children, className }: PlateProps) {
  return (
    <section className={joinClassNames('min-w-0 rounded-xl bg-background p-5 shadow-card', className)}>
      <h2 className="mb-3 text-row font-semibold">{title}</h2>
      {children}
    </section>
  )
}

export function Row({ label, children }: { label: string; children: ReactNode }) {
  // The label has a fixed width and may not shrink, so the controls of successive rows begin at
  // the same edge.
  return (
    <div className="flex flex-wrap items-center gap-x-3.5 gap-y-2.5 py-1">
      <span className="w-16 shrink-0 text-xs text-subtle-foreground">{label}</span>
      {children}
    </div>
  )
}

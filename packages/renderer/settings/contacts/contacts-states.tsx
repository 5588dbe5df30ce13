/*
 * Provides what the contacts section shows in place of a list: an invitation to add the first
 * contact, a notice that a search found nothing, and a loading skeleton. None of them fetches data
 * or keeps state; the section picks one from the state of its query and the search result.
 */
import { ContactAvatar } from '#renderer/data/contacts/contact-avatar'
import { ControlIconPlus } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/contacts'
import { settingsContacts } from '#renderer/messages/settings'
import { uiLoading } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Skeleton } from '#renderer/ui/skeleton'

/** Shows what a contact is for, with a speaker of a recording as the example. */
export function ContactsEmptyState({ onAdd }: { onAdd: () => void }) {
  // The sample card is hidden from screen readers, so its made-up person is not read out as a real
  // contact. They get the heading, which is invisible on screen, then the explanation and the
  // button.
  return (
    <div className="flex flex-col items-center gap-4 px-4 py-10 text-center">
      <h2 className="sr-only">{settingsContacts()}</h2>
      <div
        aria-hidden="true"
        className="flex w-full max-w-76 flex-col gap-2 rounded-lg border border-border bg-background p-3 text-start shadow-raised"
      >
        <span className="flex w-fit items-center gap-1.5 rounded-full bg-foreground/5 py-0.5 ps-0.5 pe-2.5 text-xs font-medium">
          <ContactAvatar name={m.contactsSampleName()} className="size-5! text-2xs!" />
          {m.contactsSampleName()}
        </span>
        <span className="font-serif text-sm/5.5">{m.contactsSampleSentence()}</span>
      </div>
      <p className="max-w-[42ch] text-row text-balance text-muted-foreground">{m.contactsEmpty()}</p>
      <Button size="lg" onClick={onAdd}>
        <ControlIconPlus data-icon="inline-start" />
        {m.contactAdd()}
      </Button>
    </div>
  )
}

/**
 * The status role makes this a polite live region, so the result can be announced without moving
 * the focus.
 */
export function ContactsNoResults() {
  return (
    <div role="status" className="px-4 py-10 text-center">
      <p className="text-row font-medium">{m.contactsNoMatch()}</p>
      <p className="mt-1 text-xs text-muted-foreground">{m.contactsNoMatchHint()}</p>
    </div>
  )
}

/**
 * Widths differ from row to row so that the bars resemble real text. They are written as whole
 * class names because Tailwind finds classes by scanning the source and would miss names put
 * together at run time. `delay` is in milliseconds and also serves as the React key, so it must
 * differ in each row.
 */
const PLACEHOLDERS = [
  { name: 'w-32', subtitle: 'w-44', delay: 0 },
  { name: 'w-24', subtitle: 'w-36', delay: 60 },
  { name: 'w-36', subtitle: 'w-52', delay: 120 },
  { name: 'w-28', subtitle: 'w-40', delay: 180 },
  { name: 'w-20', subtitle: 'w-48', delay: 240 },
]

/**
 * The pulse runs down the rows: avatar and name bar start at the row's delay, the subtitle bar 30
 * ms later. The second row thus starts at 60 and 90, and the third follows at 120.
 */
export function ContactListSkeleton() {
  return (
    <div role="status">
      <span className="sr-only">{uiLoading()}</span>
      <div aria-hidden="true" className="pb-2">
        {PLACEHOLDERS.map(({ name, subtitle, delay }) => (
          <div key={delay} className="flex min-h-13 items-center gap-3">
            <Skeleton className="size-8 shrink-0 rounded-full" style={{ animationDelay: `${delay}ms` }} />
            <div className="flex flex-col gap-1.5">
              <Skeleton className={`h-3 ${name}`} style={{ animationDelay: `${delay}ms` }} />
              <Skeleton className={`h-2.5 ${subtitle}`} style={{ animationDelay: `${delay + 30}ms` }} />
            </div>
          </div>
        ))}
      </div>
    </div>
  )
}

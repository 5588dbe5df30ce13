import type { ReactNode } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'

interface CatalogueCardProps {
  readonly name: string
  /** The thing's picture or letter, 28 to 32 pixels wide. */
  readonly emblem: ReactNode
  /** One short line under the name. */
  readonly status?: ReactNode
  /** The controls beside the name. They work on their own, also inside a card that opens. */
  readonly actions?: ReactNode
  /** Cut to two lines. */
  readonly about?: string
  /** Makes the whole card open the thing. */
  readonly onOpen?: () => void
  /** The thing is the one that is open. */
  readonly isCurrent?: boolean
  readonly children?: ReactNode
}

/** What tells the cards apart at a glance: a picture, or the first letter of the name. */
export function CatalogueEmblem({ name, iconUrl }: { name: string; iconUrl?: string }) {
  return <ResourceAvatar name={name} iconUrl={iconUrl} size={32} className="rounded-md bg-foreground/6" />
}

/** One thing that the agent can use, such as a skill or a connector. */
export function CatalogueCard({
  name,
  emblem,
  status,
  actions,
  about,
  onOpen,
  isCurrent,
  children,
}: CatalogueCardProps) {
  return (
    <article
      aria-label={name}
      aria-current={isCurrent || undefined}
      className={joinClassNames(
        'relative flex min-w-0 flex-col gap-2.5 rounded-lg bg-card p-3 text-row text-card-foreground shadow-card',
        onOpen &&
          'transition-[box-shadow,translate] duration-panel hover:shadow-card-hover motion-safe:hover:-translate-y-px',
        isCurrent && 'outline-[1.5px] outline-primary',
      )}
    >
      <header className="flex items-center gap-2.5">
        {emblem}
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold" title={name}>
            {onOpen === undefined ? (
              name
            ) : (
              <button
                type="button"
                className="max-w-full truncate align-bottom outline-ring after:absolute after:inset-0 after:rounded-lg after:outline-ring focus-visible:outline-none focus-visible:after:outline-2"
                onClick={onOpen}
              >
                {name}
              </button>
            )}
          </h2>
          {status}
        </div>
        {actions && <div className="relative flex shrink-0 items-center gap-1">{actions}</div>}
      </header>
      {about && <p className="line-clamp-2 sm:min-h-8.5 text-xs/4.25 text-muted-foreground">{about}</p>}
      {children}
    </article>
  )
}

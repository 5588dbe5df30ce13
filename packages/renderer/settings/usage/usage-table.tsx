import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { InterfaceIconChevronLeft, InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/usage'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { UsageRecord } from '#shared/backend-api/usage'
import { USAGE_ROW_HEIGHT, type UsagePagination } from './usage-listing'
import { UsageTableBody } from './usage-table-body'

/** What is below the rows: the page buttons and the ends of card and section. */
const ROOM_BELOW_PX = 88

/** Reports how much height the rows can take before the section has to scroll. */
function useFreeHeight(body: RefObject<HTMLElement | null>, onChange: (height: number) => void): void {
  const report = useEffectEvent(onChange)
  useLayoutEffect(() => {
    const rows = body.current
    const viewport = rows?.closest('[data-slot="scroll-area-viewport"]')
    if (!rows || !viewport) return
    const measure = () => {
      const top = rows.getBoundingClientRect().top - viewport.getBoundingClientRect().top + viewport.scrollTop
      report(viewport.clientHeight - top - ROOM_BELOW_PX)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(viewport)
    // The filters above the table can take another line.
    if (viewport.firstElementChild) observer.observe(viewport.firstElementChild)
    return () => observer.disconnect()
  }, [body])
}

interface UsageTableProps {
  readonly rows: readonly UsageRecord[]
  readonly pagination: UsagePagination
  readonly hasCredits: boolean
  readonly showYear: boolean
  readonly isLoading: boolean
  readonly isFetching: boolean
  readonly isError: boolean
  readonly onRetry: () => void
  readonly onPageChange: (page: number) => void
  readonly onBodyHeightChange: (height: number) => void
}

export function UsageTable({ pagination, isFetching, onPageChange, onBodyHeightChange, ...body }: UsageTableProps) {
  const { total, pageSize } = pagination
  const rowsRef = useRef<HTMLTableSectionElement>(null)
  useFreeHeight(rowsRef, onBodyHeightChange)
  return (
    <>
      {/* The keyboard reaches it for as long as it scrolls. */}
      <section
        aria-label={m.usageHistory()}
        className="@container overflow-x-auto outline-ring focus-visible:outline-2"
        style={{ minHeight: (pageSize + 1) * USAGE_ROW_HEIGHT }}
      >
        <table aria-busy={isFetching} className="w-full min-w-115 table-fixed border-collapse text-row">
          <thead className="border-b border-border text-xs text-muted-foreground">
            <tr className="h-9 text-start [&>th]:px-2 [&>th]:font-medium [&>th:first-child]:ps-0 [&>th:last-child]:pe-0">
              <th scope="col" className={joinClassNames('text-start', body.showYear ? 'w-40' : 'w-30')}>
                {m.usageTime()}
              </th>
              <th scope="col" className="w-33 text-start">
                {m.usageFeature()}
              </th>
              {body.hasCredits && (
                <th scope="col" className="w-20 text-end">
                  {m.usageAmount()}
                </th>
              )}
              <th scope="col" className="text-start">
                {m.usageSource()}
              </th>
            </tr>
          </thead>
          <tbody
            ref={rowsRef}
            className={isFetching && !body.isLoading ? 'opacity-60 transition-opacity delay-200' : undefined}
          >
            <UsageTableBody total={total} pageSize={pageSize} {...body} />
          </tbody>
        </table>
      </section>
      <UsagePages pagination={pagination} onPageChange={onPageChange} />
    </>
  )
}

function UsagePages({ pagination, onPageChange }: Pick<UsageTableProps, 'pagination' | 'onPageChange'>) {
  const { page, pageCount, buttons } = pagination
  return (
    <nav aria-label={m.usagePages()} className="flex items-center justify-end gap-1 border-t border-border py-2">
      <UsagePageButton label={m.usagePreviousPage()} disabled={page <= 1} onClick={() => onPageChange(page - 1)}>
        <InterfaceIconChevronLeft className="size-4" />
      </UsagePageButton>
      {buttons.map((each, index) =>
        each === 'gap' ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a gap is known by its place only
          <span key={`gap-${index}`} aria-hidden="true" className="w-6 text-center text-subtle-foreground">
            …
          </span>
        ) : (
          <UsagePageButton
            key={each}
            label={m.usagePage({ page: each })}
            isCurrent={each === page}
            onClick={() => onPageChange(each)}
          >
            {each}
          </UsagePageButton>
        ),
      )}
      <UsagePageButton label={m.usageNextPage()} disabled={page >= pageCount} onClick={() => onPageChange(page + 1)}>
        <InterfaceIconChevronRight className="size-4" />
      </UsagePageButton>
    </nav>
  )
}

interface UsagePageButtonProps {
  readonly children: ReactNode
  readonly label: string
  readonly isCurrent?: boolean
  readonly disabled?: boolean
  readonly onClick: () => void
}

function UsagePageButton({ children, label, isCurrent = false, disabled = false, onClick }: UsagePageButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-current={isCurrent ? 'page' : undefined}
      aria-disabled={disabled}
      className="grid size-8 place-items-center rounded-md border border-transparent text-xs text-muted-foreground tabular-nums outline-ring hover:bg-foreground/5 focus-visible:outline-2 aria-disabled:text-subtle-foreground aria-disabled:hover:bg-transparent aria-[current=page]:border-border aria-[current=page]:font-semibold aria-[current=page]:text-foreground"
      // A button that became disabled in the user's hand would lose the focus.
      onClick={() => !disabled && onClick()}
    >
      {children}
    </button>
  )
}

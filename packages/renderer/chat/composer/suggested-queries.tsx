import { useQuery } from '@tanstack/react-query'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import { reportCommandError } from '#renderer/data/agent/report-agent-errors'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { ControlIconClose } from '#renderer/icons/control-icons'
import {
  InterfaceIconCalendar,
  InterfaceIconNote,
  InterfaceIconPencil,
  InterfaceIconSearch,
  InterfaceIconSparkle,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat-composer'
import { useLocale } from '#renderer/messages/locale'
import { uiClose } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import type { SuggestedQuery, SuggestedQueryCategory } from '#shared/backend-api/agent-sessions'
import { toServerLanguageTag } from '#shared/identity/locale-names'
import { LIST_ENTRY } from './list-entry'

const CATEGORY_ICONS = new Map([
  ['notes', InterfaceIconNote],
  ['write', InterfaceIconPencil],
  ['research', InterfaceIconSearch],
  ['plan', InterfaceIconCalendar],
])

const ROW =
  'block h-8 w-full truncate rounded-md px-2 text-start text-sm text-muted-foreground outline-ring -outline-offset-2 hover:bg-foreground/5 hover:text-foreground focus-visible:outline-2'

interface SuggestionProps {
  readonly token: string
  onSelect(detail: string, queryId: string): void
}

/** A failed load shows nothing: suggestions are not worth an error on screen. */
function useSuggestions(token: string, scope: 'global' | 'schedule') {
  const language = toServerLanguageTag(useLocale().locale)
  const isGlobal = scope === 'global'
  const { data, error } = useQuery({
    queryKey: (isGlobal ? agentQueryKeys.suggestedQueries : agentQueryKeys.scheduleSuggestedQueries)({ language }),
    queryFn(context): Promise<{ categories?: SuggestedQueryCategory[]; queries?: SuggestedQuery[] }> {
      const api = createAgentApiClient(token)
      return (isGlobal ? api.getSuggestedQueries : api.getScheduleSuggestedQueries)(
        { language },
        withQueryFetchReporting(context),
      )
    },
    enabled: token.trim() !== '',
    staleTime: 30 * 60_000,
    gcTime: 60 * 60_000,
  })
  useEffect(() => {
    if (error !== null)
      reportCommandError(error, isGlobal ? 'suggested-queries' : 'schedule-suggested-queries', { scene: 'askai' })
  }, [error, isGlobal])
  return { categories: data?.categories ?? [], queries: data?.queries ?? [] }
}

/** The start screen's questions: the featured ones first, then a chip for each category. */
export function SuggestedCategories({
  token,
  onSelect,
  onPreviewChange,
}: SuggestionProps & { onPreviewChange(detail: string | null): void }) {
  const { categories, queries } = useSuggestions(token, 'global')
  const [chosenIndex, setChosenIndex] = useState<number | null>(null)
  const [isFeaturedOpen, setFeaturedOpen] = useState(true)
  const root = useRef<HTMLElement>(null)
  useEffect(() => () => onPreviewChange(null), [onPreviewChange])

  const chosen = chosenIndex === null ? undefined : categories[chosenIndex]
  const shown =
    chosen ?? (isFeaturedOpen && queries.length > 0 ? { key: '', title: m.suggestionsFeatured(), queries } : undefined)
  const stage = chosen ? 'panel' : shown ? 'featured' : 'chips'

  /** The pressed button leaves with its stage, so the focus moves on to the new one. */
  function showCategory(index: number | null): void {
    flushSync(() => {
      setFeaturedOpen(false)
      setChosenIndex(index)
    })
    onPreviewChange(null)
    root.current?.querySelectorAll('button')[index === null ? (chosenIndex ?? 0) : 0]?.focus()
  }

  return (
    <section ref={root} data-role="suggested-categories">
      <div key={stage} data-role="suggested-category-stage" data-stage={stage} className={LIST_ENTRY}>
        {shown === undefined ? (
          <div data-role="suggested-category-chip-row" className="text-center text-balance">
            {categories.map((category, index) => (
              <Button
                key={category.key}
                variant="outline"
                size="lg"
                data-role="suggested-category-chip"
                data-index={index}
                className="m-1 gap-1.5 rounded-full px-3 align-top"
                onClick={() => showCategory(index)}
              >
                <CategoryLabel category={category} />
              </Button>
            ))}
          </div>
        ) : (
          <SuggestedCategoryPanel category={shown} onClose={() => showCategory(null)}>
            {shown.queries.map(({ query, detail, queryId }) => (
              <button
                key={queryId}
                type="button"
                data-role="suggested-query-row"
                data-query={query}
                className={ROW}
                onClick={() => onSelect(detail, queryId)}
                onPointerEnter={() => onPreviewChange(detail)}
                onFocus={() => onPreviewChange(detail)}
                onPointerLeave={() => onPreviewChange(null)}
                onBlur={() => onPreviewChange(null)}
              >
                {query}
              </button>
            ))}
          </SuggestedCategoryPanel>
        )}
      </div>
    </section>
  )
}

function CategoryLabel({ category }: { category: SuggestedQueryCategory }) {
  const Icon = CATEGORY_ICONS.get(category.key) ?? InterfaceIconSparkle
  return (
    <>
      <Icon className="size-4 text-muted-foreground" />
      {category.title}
    </>
  )
}

function SuggestedCategoryPanel({
  category,
  onClose,
  children,
}: {
  category: SuggestedQueryCategory
  onClose(): void
  children: ReactNode
}) {
  return (
    <div data-role="suggested-category-panel" className="px-2">
      <div className="mb-1 flex items-center border-b border-border ps-2 pb-1.5">
        <h2
          data-role="suggested-panel-title"
          className="flex flex-1 items-center gap-1.5 text-xs font-medium text-muted-foreground"
        >
          <CategoryLabel category={category} />
        </h2>
        <Button
          variant="ghost"
          size="icon-sm"
          data-role="suggested-panel-close"
          aria-label={uiClose()}
          onClick={onClose}
        >
          <ControlIconClose className="size-4" />
        </Button>
      </div>
      <div className="max-h-[40vh] overflow-y-auto">{children}</div>
    </div>
  )
}

export function ScheduleSuggestedQueries({ token, onSelect }: SuggestionProps) {
  const { queries } = useSuggestions(token, 'schedule')
  if (queries.length === 0) return null
  return (
    <ul data-role="suggested-queries" className="px-2">
      {queries.map(({ query, detail, queryId }, index) => (
        <li key={queryId} style={{ transitionDelay: `${index * 40}ms` }} className={LIST_ENTRY}>
          <button
            type="button"
            data-role="suggested-item"
            data-query={query}
            title={query}
            aria-label={m.suggestionUse({ query })}
            className={ROW}
            onClick={() => onSelect(detail, queryId)}
          >
            <InterfaceIconSparkle className="me-1.5 inline size-4 align-[-3px]" />
            {query}
          </button>
        </li>
      ))}
    </ul>
  )
}

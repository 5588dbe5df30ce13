import { type Query, QueryCache, type QueryFunctionContext, type QueryKey } from '@tanstack/react-query'
import type { FetchErrorReporting, RequestReporter } from '../http/report-request-failure'

/** One fetch with all its attempts, which share the signal. */
interface FetchRecord {
  readonly signal: AbortSignal
  failedAttempts: number
  failure?: { readonly error: unknown; readonly report: () => void }
}

type AddBreadcrumb = RequestReporter['addRendererBreadcrumb']

/**
 * Holds the report of a failed attempt back until the query has settled: a fetch that recovers leaves breadcrumbs,
 * one that fails for good is reported once.
 */
export class FetchReportingQueryCache extends QueryCache {
  readonly #fetches = new WeakMap<object, FetchRecord>()
  readonly #addBreadcrumb: AddBreadcrumb

  constructor(addBreadcrumb: AddBreadcrumb) {
    super()
    this.#addBreadcrumb = addBreadcrumb
    this.config = {
      onError: (error, query) => {
        const failure = this.#take(query)?.failure
        if (failure?.error === error) failure.report()
      },
      onSuccess: (_data, query) => {
        const failedAttempts = this.#take(query)?.failedAttempts ?? 0
        if (failedAttempts > 0) this.#addBreadcrumb('http', 'query fetch recovered', { failedAttempts })
      },
    }
  }

  getFetchErrorReporting(queryKey: QueryKey, signal: AbortSignal): FetchErrorReporting | undefined {
    const query = this.find({ queryKey, exact: true })
    if (query === undefined) return undefined
    const current = this.#fetches.get(query)
    const fetch = current?.signal === signal ? current : { signal, failedAttempts: 0 }
    this.#fetches.set(query, fetch)
    return {
      defer: (error, report) => {
        if (signal.aborted || this.#fetches.get(query) !== fetch) return
        fetch.failedAttempts += 1
        fetch.failure = { error, report }
        const { failedAttempts } = fetch
        this.#addBreadcrumb('http', 'query fetch attempt failed', { failedAttempts })
      },
    }
  }

  #take(query: Query<unknown, unknown, unknown>): FetchRecord | undefined {
    const fetch = this.#fetches.get(query)
    this.#fetches.delete(query)
    return fetch
  }
}

/** The options that a query function passes to its request: the abort signal and the report holder. */
export function withQueryFetchReporting(
  { client, queryKey, signal }: Pick<QueryFunctionContext, 'client' | 'queryKey' | 'signal'>,
  { allowNonGet = false } = {},
): { signal: AbortSignal; fetchErrorReporting?: FetchErrorReporting } {
  const cache = client.getQueryCache()
  const reporting =
    cache instanceof FetchReportingQueryCache ? cache.getFetchErrorReporting(queryKey, signal) : undefined
  return { signal, fetchErrorReporting: reporting && { ...reporting, allowNonGet } }
}

import { keepPreviousData, useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import type { listSkills } from '#shared/backend-api/agent-skills'
import type { CallBody } from '#shared/backend-api/call'
import { createAgentApiClient } from './agent-api-client'
import { agentQueryKeys } from './agent-query-keys'

const PAGE_SIZE = 100
const CACHE_TIMES = { staleTime: 60_000, gcTime: 300_000 }

interface SkillQueryOptions {
  readonly token: string
  readonly language: string
  readonly enabled?: boolean
}

type SkillListRequest = Omit<CallBody<typeof listSkills>, 'language' | 'cursor'>

function skillList({ token, language, enabled = true }: SkillQueryOptions, request: SkillListRequest) {
  return {
    ...CACHE_TIMES,
    queryKey: agentQueryKeys.skills({ ...request, language }),
    queryFn: (context: Parameters<typeof withQueryFetchReporting>[0] & { pageParam?: unknown }) =>
      createAgentApiClient(token).listSkills(
        { ...request, language, cursor: typeof context.pageParam === 'string' ? context.pageParam : undefined },
        withQueryFetchReporting(context, { allowNonGet: true }),
      ),
    enabled: enabled && token.trim() !== '' && language !== '',
  }
}

const PAGING = {
  initialPageParam: null as string | null,
  getNextPageParam: ({ nextCursor }: { nextCursor?: string | null }) => nextCursor || undefined,
}

const filterOf = (text: string | undefined) => text?.trim() || undefined

/** The composer's picker: the enabled skills, last used first. */
export function useSkillsQuery(options: SkillQueryOptions & { keyword: string }) {
  const list = skillList(options, {
    scope: 'enabled',
    sort: 'recent',
    limit: PAGE_SIZE,
    keyword: filterOf(options.keyword),
  })
  return useInfiniteQuery({ ...list, ...PAGING, staleTime: 0 })
}

// The next two are for places that show a few skills without the page's search, such as a menu.

export function useEnabledSkillsQuery(options: SkillQueryOptions) {
  return useQuery(skillList(options, { scope: 'enabled', limit: PAGE_SIZE }))
}

export function useRecentSkillsQuery(options: SkillQueryOptions) {
  return useQuery(skillList(options, { scope: 'recents' }))
}

export function useExploreSkillsQuery(options: SkillQueryOptions & { domain?: string; keyword?: string }) {
  const filters = { domain: filterOf(options.domain), keyword: filterOf(options.keyword) }
  return useInfiniteQuery({
    ...skillList(options, { scope: 'explore', limit: PAGE_SIZE, ...filters }),
    ...PAGING,
    // The agent makes skills, too, and the page must show one that it has just made.
    staleTime: 0,
    placeholderData: keepPreviousData,
  })
}

export function useSkillDetailQuery({
  token,
  enabled = true,
  ...options
}: {
  token: string
  skillId: string
  enabled?: boolean
}) {
  const skillId = options.skillId.trim()
  return useQuery({
    ...CACHE_TIMES,
    queryKey: agentQueryKeys.skillDetail(skillId),
    queryFn: (context) => createAgentApiClient(token).getSkillDetail({ skillId }, withQueryFetchReporting(context)),
    enabled: enabled && token.trim() !== '' && skillId !== '',
  })
}

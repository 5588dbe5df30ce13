import { getScheduleSuggestedQueries, getSuggestedQueries } from '#shared/backend-api/agent-sessions'
import type { CallRoutes } from '../http/call-routes'
import { SUGGESTED_QUERIES } from './suggested-queries'

const suggest = (...commands: string[]) =>
  commands.map((command) => {
    const query = SUGGESTED_QUERIES[command] ?? command
    return { query, detail: query, queryId: `suggested-${command.slice(1)}` }
  })

/** The composer suggests the scripted turns. */
export function addCatalogCalls(routes: CallRoutes): void {
  routes.read(getSuggestedQueries, () => ({
    queries: suggest('/sources', '/cards', '/images', '/todo'),
    categories: [
      { key: 'research', title: 'Research', queries: suggest('/sources', '/tools') },
      { key: 'write', title: 'Write', queries: suggest('/cards', '/images', '/long') },
      { key: 'plan', title: 'Plan', queries: suggest('/todo', '/ask', '/schedule') },
    ],
  }))

  routes.read(getScheduleSuggestedQueries, () => ({ queries: suggest('/schedule') }))
}

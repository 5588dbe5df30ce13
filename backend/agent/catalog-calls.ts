import { getScheduleSuggestedQueries, getSuggestedQueries } from '#shared/backend-api/agent-sessions'
import type { BackendServices } from '../area'
import { suggestOwnQuestions } from './own-suggestions'
import { SUGGESTED_QUERIES } from './suggested-queries'

const suggest = (...commands: string[]) =>
  commands.map((command) => {
    const query = SUGGESTED_QUERIES[command] ?? command
    return { query, detail: query, queryId: `suggested-${command.slice(1)}` }
  })

/** On a user's own server the composer suggests what a model can answer from the notes, elsewhere scripted turns. */
export function addCatalogCalls({ routes, isClosed, model }: BackendServices): void {
  if (isClosed) {
    routes.read(getSuggestedQueries, ({ account, locale }) => {
      const questions = model?.isFound() ? suggestOwnQuestions(account, locale) : []
      const queries = questions.map((query) => ({ query, detail: query, queryId: `own-${query}` }))
      return { queries, categories: [] }
    })
    routes.read(getScheduleSuggestedQueries, () => ({ queries: [] }))
    return
  }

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

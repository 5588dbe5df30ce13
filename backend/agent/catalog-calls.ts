import {
  getScheduleSuggestedQueries,
  getSuggestedQueries,
  type SuggestedQuery,
} from '#shared/backend-api/agent-sessions'
import type { CallRoutes } from '../http/call-routes'

const suggest = (command: string, query: string): SuggestedQuery => ({
  query,
  detail: `/${command} ${query}`,
  queryId: `suggested-${command}`,
})

const SOURCES = suggest('sources', 'How do other tide mills explain their gates?')
const TOOLS = suggest('tools', 'Work out the tides and write the plan to a file')
const CARDS = suggest('cards', 'Write an order for the rooms as a note')
const IMAGES = suggest('images', 'Draw the mill at dawn and at dusk')
const TODO = suggest('todo', 'What is left to do before the opening?')
const ASK = suggest('ask', 'Ask me what you need to plan a guided tour')
const SCHEDULE = suggest('schedule', 'Summarize my notes every morning')
const LONG = suggest('long', 'Write something long enough to stop')

/** The composer suggests the scripted turns. */
export function addCatalogCalls(routes: CallRoutes): void {
  routes.read(getSuggestedQueries, () => ({
    queries: [SOURCES, CARDS, IMAGES, TODO],
    categories: [
      { key: 'research', title: 'Research', queries: [SOURCES, TOOLS] },
      { key: 'write', title: 'Write', queries: [CARDS, IMAGES, LONG] },
      { key: 'plan', title: 'Plan', queries: [TODO, ASK, SCHEDULE] },
    ],
  }))

  routes.read(getScheduleSuggestedQueries, () => ({ queries: [SCHEDULE] }))
}

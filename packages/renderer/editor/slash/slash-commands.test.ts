import { expect, test } from 'vitest'
import { filterSlashCommands, SLASH_COMMANDS, type SlashCommand } from './slash-commands'
import { rankSlashCommandsByRecentUse } from './slash-recent-use'

const ids = (commands: readonly SlashCommand[]) => commands.map(({ id }) => id)
const WEEK_MS = 604_800_000

test.each([
  ['h2', ['heading_2']],
  ['标题', ['heading_1', 'heading_2', 'heading_3']],
  ['ta', ['table', 'task_list']],
  ['usr', []],
])('"/%s" offers %j', (query, expected) => {
  expect(ids(filterSlashCommands(SLASH_COMMANDS, query))).toEqual(expected)
})

test('recent picks lead their own group, and old ones fade', () => {
  const now = 10 * WEEK_MS
  const recentUse = {
    quote: { count: 1, lastUsedAt: now },
    divider: { count: 1, lastUsedAt: now },
    table: { count: 10, lastUsedAt: now - 8 * WEEK_MS },
  }
  const ranked = ids(rankSlashCommandsByRecentUse(SLASH_COMMANDS, recentUse, now))
  expect([...ranked.slice(0, 2), ...ranked.slice(-3)]).toEqual(['quote', 'text', 'divider', 'table', 'math'])
})

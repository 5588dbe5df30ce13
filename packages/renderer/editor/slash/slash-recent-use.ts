import { z } from 'zod'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { SlashCommand } from './slash-commands'

const STORAGE_KEY = 'tessaloom.slash.recent.v1'
const SLASH_RECENT_HALF_LIFE_MS = 7 * 24 * 60 * 60_000

const recentUseSchema = z.record(z.string(), z.object({ count: z.number().nonnegative(), lastUsedAt: z.number() }))

type RecentUse = z.infer<typeof recentUseSchema>

function readRecentUse(): RecentUse {
  return parseJsonAs(recentUseSchema, readLocalPreference(STORAGE_KEY) ?? '') ?? {}
}

export function recordSlashCommandUse(id: string): void {
  if (id === '') return
  const recentUse = readRecentUse()
  recentUse[id] = { count: (recentUse[id]?.count ?? 0) + 1, lastUsedAt: Date.now() }
  writeLocalPreference(STORAGE_KEY, JSON.stringify(recentUse))
}

function slashRecentUseScore(entry: RecentUse[string] | undefined, nowMs: number): number {
  if (entry === undefined) return 0
  return Math.log2(entry.count + 1) * 0.5 ** (Math.max(0, nowMs - entry.lastUsedAt) / SLASH_RECENT_HALF_LIFE_MS)
}

/** Sorts each run of neighbours from one group. No command leaves its run. */
export function rankSlashCommandsByRecentUse(
  commands: readonly SlashCommand[],
  recentUse = readRecentUse(),
  nowMs = Date.now(),
): SlashCommand[] {
  const runs: SlashCommand[][] = []
  for (const command of commands) {
    const run = runs.at(-1)
    if (run?.[0]?.group === command.group) run.push(command)
    else runs.push([command])
  }
  const score = ({ id }: SlashCommand) => slashRecentUseScore(recentUse[id], nowMs)
  return runs.flatMap((run) => run.sort((a, b) => score(b) - score(a)))
}

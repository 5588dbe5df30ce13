import { MEMORY_SWITCH_KEY, parseMemorySwitch } from '#shared/account/memory-switch'
import type { AccountData } from '../account/account-data'
import { countTokens } from '../model/count-tokens'

/** The newest memories for which there is room. */
export function recallMemories(data: AccountData, maxTokens: number): string[] {
  const recalled: string[] = []
  let room = maxTokens
  for (const { content } of parseMemorySwitch(data.settings[MEMORY_SWITCH_KEY]) ? data.memories : []) {
    const tokens = countTokens(content)
    if (tokens > room) continue
    room -= tokens
    recalled.push(content)
  }
  return recalled
}

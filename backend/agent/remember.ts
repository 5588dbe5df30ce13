import { randomUUID } from 'node:crypto'
import { MEMORY_SWITCH_KEY, parseMemorySwitch } from '#shared/account/memory-switch'
import type { AccountData } from '../account/account-data'
import { countTokens } from '../model/count-tokens'

/** "Remember that …", or "Remember: …", in the languages of the application. */
const REMEMBER = [
  /^(?:please,? )?remember(?: that |: ?)(.+)$/is,
  /^(?:bitte )?(?:merke? dir|merken sie sich)(?: bitte)?(?:, |: ?| (?=dass ))(.+)$/is,
  /^(?:souviens-toi|souvenez-vous|retiens|retenez)(?: que | qu['’]| ?: ?)(.+)$/is,
  /^(?:recuerda|acu[eé]rdate de|lembra|lembre(?:-se)?(?: de)?)(?: que |: ?)(.+)$/is,
  /^[请請]?[记記]住[：:，, ]?(.+)$/s,
  /^覚えて(?:おいて)?(?:ください|ね)?[：:、。！]\s*(.+)$/s,
  /^(.+?)(?:(?:という)?(?:こと)?[をと]|[。、！]\s*)覚えて(?:おいて)?(?:ください|ね)?[。！]?$/s,
]

const isOn = ({ settings }: AccountData) => parseMemorySwitch(settings[MEMORY_SWITCH_KEY])

/** What the user asks the AI to remember. Null for any other question, and while memory is off. */
export function readMemory(data: AccountData, question: string): string | null {
  const text = question.trim()
  if (!isOn(data) || /[?？]/.test(text)) return null
  const fact = REMEMBER.map((pattern) => pattern.exec(text)?.[1]?.trim()).find(Boolean)
  return fact === undefined ? null : fact.charAt(0).toUpperCase() + fact.slice(1)
}

export function addMemory(data: AccountData, content: string): void {
  const others = data.memories.filter((memory) => memory.content !== content)
  data.memories = [{ id: randomUUID(), content, createTime: new Date().toISOString() }, ...others]
}

/** The newest memories for which there is room. */
export function recallMemories(data: AccountData, maxTokens: number): string[] {
  const recalled: string[] = []
  let room = maxTokens
  for (const { content } of isOn(data) ? data.memories : []) {
    const tokens = countTokens(content)
    if (tokens > room) continue
    room -= tokens
    recalled.push(content)
  }
  return recalled
}

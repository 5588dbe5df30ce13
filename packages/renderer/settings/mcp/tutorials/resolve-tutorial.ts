import { appEnv } from '#renderer/foundation/env/app-env'
import type { McpClient } from '../client-catalogue'
import { type ClientTutorial, TUTORIALS, type TutorialBlock } from './tutorials'

// Until the company names its hosts they end in ".invalid", like those of the backend.
const DEFAULT_MCP_URL = 'https://mcp.tessaloom.invalid/mcp'
const SKILL_REPO = 'https://skills.tessaloom.invalid/notes'

const FALLBACK_LANGUAGES = ['en', 'zh-CN']

export function fillTutorialPlaceholders(text: string): string {
  return text
    .replaceAll('{{MCP_URL}}', () => appEnv.mcpServerUrl ?? DEFAULT_MCP_URL)
    .replaceAll('{{SKILL_REPO}}', () => SKILL_REPO)
}

function fillBlock(block: TutorialBlock, fill: (text: string) => string): TutorialBlock {
  if (block.kind !== 'steps') return { ...block, text: fill(block.text) }
  const items = block.items.map(({ text, sub }) => ({ text: fill(text), ...(sub && { sub: sub.map(fill) }) }))
  return { ...block, items }
}

/** The instructions for a client in the language, or in the first other one that has them. */
export function resolveClientTutorial(
  { id, name, access }: McpClient,
  language: string,
  tutorials = TUTORIALS,
): ClientTutorial | undefined {
  const found = [language, ...FALLBACK_LANGUAGES]
    .map((tag) => (access === 'skill' ? tutorials[tag]?.skill : tutorials[tag]?.clients[id]))
    .find((tutorial) => tutorial !== undefined)
  if (found === undefined) return undefined
  const fill = (text: string) => fillTutorialPlaceholders(text.replaceAll('{{APP}}', () => name))
  return { appliesTo: fill(found.appliesTo), blocks: found.blocks.map((block) => fillBlock(block, fill)) }
}

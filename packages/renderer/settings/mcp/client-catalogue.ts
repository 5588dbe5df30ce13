import * as m from '#renderer/messages/mcp-access'

export interface McpClient {
  /** Also the key of its tutorial. */
  readonly id: string
  readonly name: string
  /** Clients that learn from a skill share one tutorial. */
  readonly access: 'skill' | 'own'
  /** A letter on a colour: the marks of other companies are theirs. */
  readonly logo: { readonly char: string; readonly background: string; readonly foreground: string }
}

export interface McpClientGroup {
  readonly id: string
  readonly title: () => string
  readonly description: () => string
  readonly badge?: () => string
  readonly clients: readonly McpClient[]
}

const letter = (char: string, background: string) => ({ char, background, foreground: '#ffffff' })

export const MCP_CLIENT_GROUPS: readonly McpClientGroup[] = [
  {
    id: 'chat',
    title: m.mcpGroupChat,
    description: m.mcpGroupChatDetail,
    clients: [
      { id: 'claude', name: 'Claude', access: 'own', logo: letter('C', '#b4552d') },
      { id: 'chatgpt', name: 'ChatGPT', access: 'own', logo: letter('G', '#2f7d6b') },
    ],
  },
  {
    id: 'code',
    title: m.mcpGroupCode,
    description: m.mcpGroupCodeDetail,
    clients: [
      { id: 'claude-code', name: 'Claude Code', access: 'own', logo: letter('C', '#7a4b3a') },
      { id: 'codex', name: 'Codex', access: 'own', logo: letter('X', '#3f4a5a') },
    ],
  },
  {
    id: 'skill',
    title: m.mcpGroupSkill,
    description: m.mcpGroupSkillDetail,
    badge: m.mcpAccessKey,
    clients: [
      { id: 'doubao-work', name: 'Doubao Work', access: 'skill', logo: letter('D', '#2f6fc4') },
      { id: 'workbuddy', name: 'WorkBuddy', access: 'skill', logo: letter('W', '#6b4fb0') },
    ],
  },
]

export const MCP_CAPABILITIES: readonly {
  readonly id: string
  readonly title: () => string
  readonly desc: () => string
}[] = [
  { id: 'search', title: m.mcpCanSearch, desc: m.mcpCanSearchDetail },
  { id: 'read', title: m.mcpCanRead, desc: m.mcpCanReadDetail },
  { id: 'write', title: m.mcpCanWrite, desc: m.mcpCanWriteDetail },
  { id: 'plan', title: m.mcpCanPlan, desc: m.mcpCanPlanDetail },
]

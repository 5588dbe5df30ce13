import type { McpTool } from '#shared/backend-api/connectors'

/** What the agent may do with an app's tools. "custom" is a mixed choice, which only single tools can make. */
export type ToolAccess = 'all' | 'none' | 'custom'

export function toolAccessOf(tools: readonly McpTool[]): ToolAccess {
  const enabled = tools.filter((tool) => tool.enabled).length
  if (enabled === 0) return 'none'
  return enabled === tools.length ? 'all' : 'custom'
}

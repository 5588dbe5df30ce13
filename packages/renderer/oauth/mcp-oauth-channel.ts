import { z } from 'zod'

const CHANNEL_NAME = 'tessaloom:mcp-oauth'
const MESSAGE_TYPE = 'tessaloom:mcp-oauth-result'

const resultSchema = z.object({
  status: z.enum(['success', 'fail']),
  popupFlowId: z.string().exactOptional(),
})
/** Sent by the result page. On its own it proves nothing: see `listen` of the popup browser. */
export type McpOAuthResult = z.infer<typeof resultSchema>

const messageSchema = z.object({ type: z.literal(MESSAGE_TYPE), result: resultSchema })

export function isMcpOAuthResult(value: unknown): value is McpOAuthResult {
  return resultSchema.safeParse(value).success
}

export function isMcpOAuthResultMessage(value: unknown): value is z.infer<typeof messageSchema> {
  return messageSchema.safeParse(value).success
}

/** Reaches all windows of the origin. Null where the platform has no such channel. */
export function openOAuthResultChannel(): BroadcastChannel | null {
  return typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(CHANNEL_NAME)
}

export function broadcastOAuthResult(result: McpOAuthResult): void {
  const channel = openOAuthResultChannel()
  channel?.postMessage(result)
  channel?.close()
}

export function postOAuthResultToOpener(result: McpOAuthResult, page: Window = window): void {
  try {
    // The opener may have any origin. The message holds no secret, and the opener checks where it comes from.
    if (page.opener && page.opener !== page) page.opener.postMessage({ type: MESSAGE_TYPE, result }, '*')
  } catch {
    // The provider's pages cut the opener off. It asks the backend when it gets the focus.
  }
}

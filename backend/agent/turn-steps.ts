import { randomUUID } from 'node:crypto'
import type { z } from 'zod'
import type { AgentEventName, agentEvents, sourceSchema } from '#shared/backend-api/agent-chat'
import type { AgentHistoryMessage, ToolDisplay } from '#shared/backend-api/agent-sessions'

type StepOf<Name extends AgentEventName> = Name extends AgentEventName
  ? { readonly event: Name; readonly data: z.input<(typeof agentEvents)[Name]> }
  : never

export type TurnStep = StepOf<AgentEventName>

export type Source = z.infer<typeof sourceSchema>

export const speak = (text: string): TurnStep[] => (text === '' ? [] : [{ event: 'delta', data: { text } }])

export function card(kind: string, body?: object): TurnStep[] {
  return speak(`\n\n:::${kind}\n${body === undefined ? '' : `${JSON.stringify(body)}\n`}:::\n\n`)
}

interface ToolCall {
  readonly name: string
  readonly content: string
  readonly icon?: string
  readonly result?: object
  readonly sources?: Source[]
}

export function callTool({ result = {}, sources, ...tool }: ToolCall): TurnStep[] {
  const call = { tool_call_id: randomUUID(), name: tool.name }
  return [
    { event: 'tool', data: tool },
    { event: 'tool_args_done', data: call },
    { event: 'tool_result', data: { ...call, payload: result } },
    ...(sources === undefined ? [] : [{ event: 'sources', data: sources } as const]),
  ]
}

export const summarize = (text: string): TurnStep => ({ event: 'tool_summary', data: { text } })

/** The stored form of the steps that were played. There is always a last text message, which carries the state. */
export function toHistoryMessages(
  steps: readonly TurnStep[],
  ending: Pick<AgentHistoryMessage, 'run_id' | 'state' | 'error_code' | 'create_time'>,
): AgentHistoryMessage[] {
  const messages: AgentHistoryMessage[] = []

  function open(type: AgentHistoryMessage['type']): AgentHistoryMessage {
    const last = messages.at(-1)
    if (last?.type === type) return last
    const message: AgentHistoryMessage = { id: randomUUID(), role: 'assistant', type, content: '', ...ending }
    messages.push(message)
    return message
  }

  function addDisplay(display: ToolDisplay): void {
    const message = open('tool_call')
    message.tool_displays = [...(message.tool_displays ?? []), display]
  }

  for (const step of steps) {
    const display = messages.at(-1)?.tool_displays?.at(-1)
    if (step.event === 'delta') open('text').content += step.data.text
    else if (step.event === 'reset') open('text').content = ''
    else if (step.event === 'tool') addDisplay({ ...step.data, icon: step.data.icon ?? undefined })
    else if (step.event === 'tool_summary') addDisplay({ name: 'tool_summary', content: step.data.text })
    else if (step.event === 'tool_result' && display) display.display_payload = step.data.payload
    else if (step.event === 'sources' && display) display.citations = step.data
  }
  open('text')
  return messages
}

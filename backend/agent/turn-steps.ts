import { randomUUID } from 'node:crypto'
import type { z } from 'zod'
import type { AgentEventName, agentEvents, sourceSchema } from '#shared/backend-api/agent-chat'
import type { AgentHistoryMessage, ToolDisplay } from '#shared/backend-api/agent-sessions'

type StepOf<Name extends AgentEventName> = Name extends AgentEventName
  ? { readonly event: Name; readonly data: z.input<(typeof agentEvents)[Name]>; readonly pauseMs?: number }
  : never

/** An event of a turn, and how long the agent "thinks" before it. */
export type TurnStep = StepOf<AgentEventName>

export type Source = z.infer<typeof sourceSchema>

const MAX_DELTAS = 1000
const TOOL_PAUSE_MS = 200
const ARGUMENT_PIECES = /[\s\S]{1,24}/g

/** Streams the text word by word, a very long one several words at a time. */
export function speak(text: string, pauseMs = 12): TurnStep[] {
  const words = text.match(/\s*\S+\s*/g) ?? []
  const wordsAtOnce = Math.ceil(words.length / MAX_DELTAS)
  const steps: TurnStep[] = []
  for (let start = 0; start < words.length; start += wordsAtOnce) {
    steps.push({ event: 'delta', data: { text: words.slice(start, start + wordsAtOnce).join('') }, pauseMs })
  }
  return steps
}

export function card(kind: string, body?: object, pauseMs = 4): TurnStep[] {
  return speak(`\n\n:::${kind}\n${body === undefined ? '' : `${JSON.stringify(body)}\n`}:::\n\n`, pauseMs)
}

interface ToolCall {
  readonly name: string
  readonly content: string
  readonly icon?: string
  readonly args?: object
  readonly result?: object
  readonly sources?: Source[]
}

export function callTool({ args = {}, result = {}, sources, ...tool }: ToolCall): TurnStep[] {
  const call = { tool_call_id: randomUUID(), name: tool.name }
  const pieces = JSON.stringify(args).match(ARGUMENT_PIECES) ?? []
  return [
    { event: 'tool', data: tool, pauseMs: TOOL_PAUSE_MS },
    ...pieces.map((delta): TurnStep => ({ event: 'tool_args_delta', data: { ...call, delta }, pauseMs: 30 })),
    { event: 'tool_args_done', data: call },
    { event: 'tool_result', data: { ...call, payload: result }, pauseMs: TOOL_PAUSE_MS },
    ...(sources === undefined ? [] : [{ event: 'sources', data: sources } as const]),
  ]
}

export function summarize(text: string): TurnStep {
  return { event: 'tool_summary', data: { text }, pauseMs: TOOL_PAUSE_MS }
}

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

import type { z } from 'zod'
import type { AgentEventName, agentEvents } from '#shared/backend-api/agent-chat'

type StepOf<Name extends AgentEventName> = Name extends AgentEventName
  ? { readonly event: Name; readonly data: z.input<(typeof agentEvents)[Name]>; readonly pauseMs?: number }
  : never

/** An event of a turn, and how long the agent "thinks" before it. */
export type TurnStep = StepOf<AgentEventName>

export interface Turn {
  readonly steps: readonly TurnStep[]
  readonly reply: string
  readonly awaitsUserInput?: true
}

const LONG_TURN_PAUSE_MS = 50
const MAX_DELTAS = 1000

const searchSteps: readonly TurnStep[] = [
  { event: 'thinking', data: { text: 'Looking for what is known about this.', seq: 1 } },
  { event: 'tool', data: { name: 'web_search', content: 'Searching the web' } },
  { event: 'tool_args_delta', data: { tool_call_id: 'call-1', name: 'web_search', delta: '{"query":"tea"}' } },
  { event: 'tool_args_done', data: { tool_call_id: 'call-1', name: 'web_search' } },
  { event: 'tool_result', data: { tool_call_id: 'call-1', name: 'web_search', payload: { count: 1 } } },
]

const question = {
  questions: [{ question: 'Which tea?', options: ['Green', 'Black'], multiple: false, customText: true }],
}

/** Plain text is echoed; a word after "/" selects a scripted turn. */
export function playTurn(query: string): Turn {
  switch (query.trim().split(/\s/)[0]) {
    case '/tools':
      return speak('I have searched.', [...searchSteps, { event: 'tool_summary', data: { text: 'Searched the web' } }])
    case '/sources':
      return speak('Tea is made of leaves [1].', [
        ...searchSteps,
        {
          event: 'sources',
          data: [{ uuid: 'source-1', index: 1, sourceType: 'web', title: 'Tea', url: 'https://tea.test/' }],
        },
      ])
    case '/ask':
      return {
        reply: '',
        awaitsUserInput: true,
        steps: [
          { event: 'tool', data: { name: 'ask_user_input', content: 'A question' } },
          { event: 'tool_result', data: { tool_call_id: 'call-1', name: 'ask_user_input', payload: question } },
        ],
      }
    case '/long':
      return speak(Array.from({ length: 200 }, (_, index) => `word${index + 1}`).join(' '), [], LONG_TURN_PAUSE_MS)
    default:
      return speak(`You said:\n\n> ${query.trim().replaceAll('\n', '\n> ')}`)
  }
}

/** The reply is streamed word by word, a very long one several words at a time. */
function speak(reply: string, before: readonly TurnStep[] = [], pauseMs = 0): Turn {
  const words = reply.match(/\S+\s*/g) ?? []
  const wordsAtOnce = Math.ceil(words.length / MAX_DELTAS)
  const steps = [...before]
  for (let start = 0; start < words.length; start += wordsAtOnce) {
    const text = words.slice(start, start + wordsAtOnce).join('')
    steps.push({ event: 'delta', data: { text }, pauseMs })
  }
  return { reply, steps }
}

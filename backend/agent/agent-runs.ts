import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { z } from 'zod'
import type { AgentEventName, agentEvents } from '#shared/backend-api/agent-chat'
import type { Account } from '../account/account-store'
import { playTurn, type Turn } from './agent-turn'

export interface Chat {
  readonly id: string
  title: string
  messages: ChatMessage[]
}

export interface ChatMessage {
  readonly id: string
  readonly role: 'user' | 'assistant'
  readonly content: string
}

export interface AgentFrame {
  readonly id: number
  readonly event: AgentEventName
  readonly data: unknown
}

export interface Run {
  readonly chatId: string
  readonly messageId: string
  readonly frames: AgentFrame[]
  readonly followers: Set<(frame: AgentFrame) => void>
  readonly cancelled: AbortController
  isOver: boolean
}

type Emit = <Name extends AgentEventName>(event: Name, data: z.input<(typeof agentEvents)[Name]>) => void

const COST = { cost: 1 }

export type AgentRuns = ReturnType<typeof createAgentRuns>

/** Agent turns. A run continues when its client disconnects; only a cancel or the end of the process stops it early. */
export function createAgentRuns({ onChange }: { onChange: () => void }) {
  /** Keyed by the message they answer. Resetting an account clears its runs too. */
  const runsOfAccount = new WeakMap<Account, Map<string, Run>>()

  function runsOf(account: Account): Map<string, Run> {
    const runs = runsOfAccount.get(account) ?? new Map<string, Run>()
    runsOfAccount.set(account, runs)
    return runs
  }

  const findActive = (account: Account, chatId: string): Run | undefined =>
    [...runsOf(account).values()].find((run) => run.chatId === chatId && !run.isOver)

  function start(account: Account, chat: Chat, message: ChatMessage): Run {
    const run: Run = {
      chatId: chat.id,
      messageId: message.id,
      frames: [],
      followers: new Set(),
      cancelled: new AbortController(),
      isOver: false,
    }
    runsOf(account).set(message.id, run)
    const emit: Emit = (event, data) => {
      const frame = { id: run.frames.length + 1, event, data }
      run.frames.push(frame)
      for (const follow of run.followers) follow(frame)
    }
    void answer(run, chat, message.content, emit).finally(() => {
      run.isOver = true
      onChange()
    })
    return run
  }

  async function answer(run: Run, chat: Chat, query: string, emit: Emit): Promise<void> {
    const run_id = randomUUID()
    const startedAtMs = Date.now()
    const turn = playTurn(query)
    emit('session', { session_id: chat.id, message_id: run.messageId })
    if (chat.title === '') {
      chat.title = query.trim().slice(0, 40)
      emit('title', { title: chat.title })
    }
    if (!(await playSteps(run, turn, emit))) {
      emit('aborted', { reason: 'cancelled', run_id })
      return
    }
    const reply: ChatMessage = { id: randomUUID(), role: 'assistant', content: turn.reply }
    chat.messages.push(reply)
    emit('usage', { id: run_id, created: Math.floor(Date.now() / 1000), model: 'development', data: COST })
    emit('done', {
      session_id: chat.id,
      message_id: reply.id,
      run_id,
      reply: turn.reply,
      usage: COST,
      timing: { first_output_ms: 0, full_response_ms: Date.now() - startedAtMs },
      ...(turn.awaitsUserInput && { awaiting_user_input: true }),
    })
  }

  /** False when the run was cancelled. */
  async function playSteps({ cancelled: { signal } }: Run, { steps }: Turn, emit: Emit): Promise<boolean> {
    for (const { event, data, pauseMs } of steps) {
      if (pauseMs) await sleep(pauseMs, undefined, { signal, ref: false }).catch(() => {})
      if (signal.aborted) return false
      emit(event, data)
    }
    return true
  }

  return {
    start,

    /** The run that answers the message, also when it is over. */
    find: (account: Account, messageId: string): Run | undefined => runsOf(account).get(messageId),

    findActive,

    cancel: (run: Run) => run.cancelled.abort(),
  }
}

import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { z } from 'zod'
import type { AgentEventName, agentEvents } from '#shared/backend-api/agent-chat'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { recordUse } from '../usage/record-use'
import { playTurn, titleOf } from './agent-turn'
import type { Chat, ChatTurn } from './stored-chat'
import { type TurnStep, toHistoryMessages } from './turn-steps'

export interface AgentFrame {
  readonly id: number
  readonly event: AgentEventName
  readonly data: unknown
}

export interface Run {
  readonly id: string
  readonly chatId: string
  readonly turn: ChatTurn
  readonly frames: AgentFrame[]
  readonly followers: Set<(frame: AgentFrame) => void>
  readonly cancelled: AbortController
  isOver: boolean
}

const COST = { cost: 1 }

export type AgentRuns = ReturnType<typeof createAgentRuns>

/** Agent turns. A run continues when its client disconnects; only a cancel or the end of the process stops it early. */
export function createAgentRuns({ store, files, sockets }: BackendServices) {
  /** Keyed by the message they answer. Resetting an account clears its runs too. */
  const runsOfAccount = new WeakMap<Account, Map<string, Run>>()

  function runsOf(account: Account): Map<string, Run> {
    const runs = runsOfAccount.get(account) ?? new Map<string, Run>()
    runsOfAccount.set(account, runs)
    return runs
  }

  const findActive = (account: Account, chatId: string): Run | undefined =>
    [...runsOf(account).values()].find((run) => run.chatId === chatId && !run.isOver)

  function cancel(run: Run | undefined): void {
    if (run === undefined) return
    run.isOver = true
    run.cancelled.abort()
  }

  /** A chat has one run at a time: an older one is cancelled. */
  function start(account: Account, chat: Chat, turn: ChatTurn): Run {
    cancel(findActive(account, chat.id))
    const run: Run = {
      id: randomUUID(),
      chatId: chat.id,
      turn,
      frames: [],
      followers: new Set(),
      cancelled: new AbortController(),
      isOver: false,
    }
    runsOf(account).set(turn.question.id, run)
    void answer(account, chat, run)
    return run
  }

  async function answer(account: Account, chat: Chat, run: Run): Promise<void> {
    const { id: run_id, turn } = run
    const startedAtMs = Date.now()
    emit(run, 'session', { session_id: chat.id, message_id: turn.question.id })
    if (chat.title === '') {
      chat.title = titleOf(turn.question)
      emit(run, 'title', { title: chat.title })
    }
    const played = await playSteps(run, playTurn({ account, chat, question: turn.question, files, sockets }))
    const isCancelled = run.cancelled.signal.aborted
    turn.replies = toHistoryMessages(played, {
      run_id,
      state: isCancelled ? 'aborted' : 'done',
      create_time: new Date().toISOString(),
    })
    chat.isUnread = !isCancelled
    run.isOver = true
    if (!isCancelled)
      recordUse(account, { feature: 'chat', tier: chat.tier, amount: COST.cost, sourceTitle: chat.title })
    store.save()
    if (isCancelled) {
      emit(run, 'aborted', { reason: 'cancelled', run_id })
      return
    }
    emit(run, 'usage', { id: run_id, created: Math.floor(Date.now() / 1000), model: 'development', data: COST })
    emit(run, 'done', {
      session_id: chat.id,
      message_id: turn.replies.at(-1)?.id ?? '',
      run_id,
      reply: turn.replies.map(({ content }) => content).join(''),
      usage: COST,
      timing: { first_output_ms: 0, full_response_ms: Date.now() - startedAtMs },
      ...(played.some((step) => step.event === 'tool' && step.data.name === 'ask_user_input') && {
        awaiting_user_input: true,
      }),
    })
  }

  return {
    start,
    findActive,
    cancel,

    /** The run that answers the message, also when it is over. */
    find: (account: Account, messageId: string): Run | undefined => runsOf(account).get(messageId),
  }
}

function emit<Name extends AgentEventName>(run: Run, event: Name, data: z.input<(typeof agentEvents)[Name]>): void {
  const frame = { id: run.frames.length + 1, event, data }
  run.frames.push(frame)
  for (const follow of run.followers) follow(frame)
}

/** Returns the steps that were played before the end or a cancel. */
async function playSteps(run: Run, steps: readonly TurnStep[]): Promise<readonly TurnStep[]> {
  const { signal } = run.cancelled
  for (const [index, { event, data, pauseMs }] of steps.entries()) {
    if (pauseMs) await sleep(pauseMs, undefined, { signal, ref: false }).catch(() => {})
    if (signal.aborted) return steps.slice(0, index)
    emit(run, event, data)
  }
  return steps
}

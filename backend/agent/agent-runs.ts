import { randomUUID } from 'node:crypto'
import type { z } from 'zod'
import type { AgentEventName, agentEvents } from '#shared/backend-api/agent-chat'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { type ModelFailure, toModelFailure } from '../model/model-failure'
import { recordUse } from '../usage/record-use'
import { playTurn, type TurnContext, titleOf } from './agent-turn'
import { answerTextsFor } from './answer-texts'
import type { Chat, ChatTurn } from './stored-chat'
import { speak, type TurnStep, toHistoryMessages } from './turn-steps'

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
/** Only a client that has just lost the reply asks for a run that is over. */
const MAX_KNOWN_RUNS = 20

export type AgentRuns = ReturnType<typeof createAgentRuns>

/** Agent turns. A run continues when its client disconnects; only a cancel or the end of the process stops it early. */
export function createAgentRuns(services: BackendServices) {
  const { store } = services
  const answering = new Map<Run, Promise<void>>()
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

  function remember(account: Account, run: Run): void {
    const runs = runsOf(account)
    runs.set(run.turn.question.id, run)
    for (const [messageId, { isOver }] of runs) if (isOver && runs.size > MAX_KNOWN_RUNS) runs.delete(messageId)
  }

  /** To be called while the chat has no other run. */
  function start(account: Account, chat: Chat, turn: ChatTurn): Run {
    const run: Run = {
      id: randomUUID(),
      chatId: chat.id,
      turn,
      frames: [],
      followers: new Set(),
      cancelled: new AbortController(),
      isOver: false,
    }
    remember(account, run)
    answering.set(
      run,
      answer(account, chat, run).finally(() => answering.delete(run)),
    )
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
    const played: TurnStep[] = []
    const { signal } = run.cancelled
    const question = playQuestion({ ...services, account, chat, question: turn.question, signal })
    const failure = await playSteps(run, question, played)
    const isCancelled = signal.aborted
    const state = isCancelled ? 'aborted' : failure === null ? 'done' : 'failed'
    turn.replies = toHistoryMessages(played, {
      run_id,
      state,
      error_code: failure?.code,
      create_time: new Date().toISOString(),
    })
    chat.isUnread = !isCancelled
    run.isOver = true
    if (state === 'done') recordUse(account, { feature: 'chat', tier: chat.tier, amount: COST.cost, sourceId: chat.id })
    store.save()
    if (isCancelled) {
      emit(run, 'aborted', { reason: 'cancelled', run_id })
      return
    }
    if (failure !== null) {
      emit(run, 'error', { message: failure.message, error_code: failure.code, run_id })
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

    /** Resolves once its answer is stored. */
    ended: async (run: Run): Promise<void> => answering.get(run),

    /** The run that answers the message, also when it is over. */
    find: (account: Account, messageId: string): Run | undefined => runsOf(account).get(messageId),

    /** Keeps what has been said so far. */
    async close(): Promise<void> {
      for (const account of store.all()) for (const run of runsOf(account).values()) if (!run.isOver) cancel(run)
      await Promise.all(answering.values())
    },
  }
}

async function* playQuestion(context: TurnContext): AsyncGenerator<TurnStep> {
  const { missedAt, language = 'en' } = context.question
  if (missedAt !== undefined) {
    const time = new Date(missedAt).toLocaleString(language, {
      ...{ weekday: 'long', month: 'long', day: 'numeric' },
      ...{ hour: 'numeric', minute: 'numeric' },
    })
    yield* speak(`${answerTextsFor(language).wasMissed(time)}\n\n`)
  }
  yield* await playTurn(context)
}

function emit<Name extends AgentEventName>(run: Run, event: Name, data: z.input<(typeof agentEvents)[Name]>): void {
  const frame = { id: run.frames.length + 1, event, data }
  run.frames.push(frame)
  for (const follow of run.followers) follow(frame)
}

/** Adds the steps to `played` as they come. Ends early with a cancel, or with the failure that it returns. */
async function playSteps(run: Run, steps: AsyncIterable<TurnStep>, played: TurnStep[]): Promise<ModelFailure | null> {
  const { signal } = run.cancelled
  try {
    for await (const step of steps) {
      if (signal.aborted) return null
      played.push(step)
      emit(run, step.event, step.data)
    }
    return null
  } catch (error) {
    return signal.aborted ? null : toModelFailure(error)
  }
}

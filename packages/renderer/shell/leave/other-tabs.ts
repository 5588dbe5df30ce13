import { createRandomId } from '#renderer/foundation/platform/client-id'
import type { ContentLeaveRequest } from '#shared/ipc/content-windows'
import { leaveRegistry } from './leave-registry'
import { createRunPrompts, openPrompts } from './open-prompts'
import type { LeaveAction, LeavePromptId } from './run-content-leave'

/** A tab that says nothing for so long is frozen or gone. What it has recorded is in the browser's storage. */
const SILENCE_MS = 3000

const CHANNEL = 'tessaloom.leave'
/** Each open tab holds a lock of this name and its id. */
const TAB_LOCK = 'tessaloom.tab.'

type Choice = LeaveAction | 'stay'
type LeaveStep = Pick<ContentLeaveRequest, 'operationId' | 'action'>

/** `to` is a tab's id, and `question` the id of one request to one tab. */
type TabMessage = { readonly to: string; readonly question: string } & (
  | { readonly type: 'ask'; readonly from: string; readonly step: LeaveStep }
  | { readonly type: 'choice'; readonly prompt: LeavePromptId; readonly choice: Choice }
  | { readonly type: 'prompt'; readonly prompt: LeavePromptId | null }
  | { readonly type: 'answer'; readonly isAllowed: boolean }
)

interface OpenQuestion {
  showPrompt(prompt: LeavePromptId | null): void
  end(isAllowed: boolean): void
}

/**
 * Lets the open tabs of the browser ask each other before the session that they share ends. The returned function takes
 * a step of a leave in every other tab, shows their prompts in this one, and resolves whether all of them agree.
 */
export function joinOtherTabs(): (step: LeaveStep) => Promise<boolean> {
  const ownId = createRandomId()
  const channel = new BroadcastChannel(CHANNEL)
  const questions = new Map<string, OpenQuestion>()
  const silentTabs = new Set<string>()
  const send = (message: TabMessage) => channel.postMessage(message)
  // Locks are refused where the browser stores nothing for the page. The tabs then do not know of each other.
  navigator.locks?.request(TAB_LOCK + ownId, () => new Promise(() => {})).catch(() => {})

  async function listOtherTabs(): Promise<string[]> {
    const { held = [] } = (await navigator.locks?.query().catch(() => null)) ?? {}
    const ids = held.flatMap(({ name }) => (name?.startsWith(TAB_LOCK) ? [name.slice(TAB_LOCK.length)] : []))
    return ids.filter((id) => id !== ownId)
  }

  function askTab(to: string, step: LeaveStep): Promise<boolean> {
    const question = createRandomId()
    return new Promise((resolve) => {
      let silence: ReturnType<typeof setTimeout> | undefined
      let shown: LeavePromptId | null = null
      const prompts = createRunPrompts(() => {
        choose('stay')
        end(false)
      })

      function choose(choice: Choice): void {
        if (shown !== null) send({ type: 'choice', to, question, prompt: shown, choice })
      }
      function expectNews(): void {
        clearTimeout(silence)
        silence = setTimeout(() => {
          silentTabs.add(to)
          end(true)
        }, SILENCE_MS)
      }
      function end(isAllowed: boolean): void {
        clearTimeout(silence)
        questions.delete(question)
        prompts.close()
        resolve(isAllowed)
      }
      function showPrompt(prompt: LeavePromptId | null): void {
        shown = prompt
        expectNews()
        if (prompt === null) {
          prompts.close()
          return
        }
        // The user may take any time to answer.
        clearTimeout(silence)
        void prompts.ask(prompt).then((choice) => {
          choose(choice)
          expectNews()
        })
      }

      questions.set(question, { showPrompt, end })
      expectNews()
      send({ type: 'ask', to, question, from: ownId, step })
    })
  }

  async function answer(to: string, question: string, step: LeaveStep): Promise<void> {
    const reportPrompt = () => send({ type: 'prompt', to, question, prompt: openPrompts.get()[0]?.id ?? null })
    const stopReporting = openPrompts.subscribe(reportPrompt)
    reportPrompt()
    if (step.action === 'prepare') {
      // Granted when the asking tab has closed, which may be before it could end the leave.
      void navigator.locks?.request(TAB_LOCK + to, () => {
        if (leaveRegistry.leaving.get()?.request.operationId === step.operationId) leaveRegistry.endLeave()
      })
    }
    const isAllowed = await leaveRegistry.handleContentLeaveRequest({ ...step, requestId: question }).catch(() => false)
    stopReporting()
    send({ type: 'answer', to, question, isAllowed })
  }

  function followChoice(id: LeavePromptId, choice: Choice): void {
    const [prompt] = openPrompts.get()
    if (prompt?.id !== id) return
    if (choice === 'stay') prompt.stay()
    else prompt.choose(choice)
  }

  channel.onmessage = ({ data }: MessageEvent<TabMessage>) => {
    if (data.to !== ownId) return
    if (data.type === 'ask') void answer(data.from, data.question, data.step)
    else if (data.type === 'choice') followChoice(data.prompt, data.choice)
    else if (data.type === 'prompt') questions.get(data.question)?.showPrompt(data.prompt)
    else questions.get(data.question)?.end(data.isAllowed)
  }

  return async (step) => {
    for (const question of [...questions.values()]) question.end(false)
    if (step.action === 'prepare') silentTabs.clear()
    const others = await listOtherTabs()
    const tabs = step.action === 'release' ? others.filter((tab) => !silentTabs.has(tab)) : others
    return new Promise((resolve) => {
      // One refusal is enough; the prompts of the others close with the next step.
      const answers = tabs.map(async (tab) => (await askTab(tab, step)) || resolve(false))
      void Promise.all(answers).then(() => resolve(true))
    })
  }
}

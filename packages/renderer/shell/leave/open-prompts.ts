import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { LeaveAction, LeavePromptId } from './run-content-leave'

export interface OpenPrompt {
  readonly id: LeavePromptId
  choose(action: LeaveAction): void
  stay(): void
}

/** The prompts of the leave runs in this page, at most one per run. The user sees the first. */
export const openPrompts = createExternalStore<readonly OpenPrompt[]>([])

export interface RunPrompts {
  show(id: LeavePromptId): void
  ask(id: LeavePromptId): Promise<LeaveAction>
  close(): void
}

export function createRunPrompts(stay: () => void): RunPrompts {
  let current: OpenPrompt | null = null

  function replace(next: OpenPrompt | null): void {
    const prompts = [...openPrompts.get()]
    const index = current === null ? prompts.length : prompts.indexOf(current)
    prompts.splice(index, 1, ...(next === null ? [] : [next]))
    current = next
    openPrompts.set(prompts)
  }

  return {
    show: (id) => replace({ id, stay, choose() {} }),
    ask(id) {
      // In a hidden window nobody would see the question, and it would block every quit.
      void getDesktopBridge()?.windows.focus()
      return new Promise((choose) => replace({ id, stay, choose }))
    },
    close: () => replace(null),
  }
}

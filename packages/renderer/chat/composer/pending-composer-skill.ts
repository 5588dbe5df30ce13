import { useEffect } from 'react'
import type { SendInput } from '#renderer/data/agent/agent-chat-request'
import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import type { AgentSkill } from '#shared/backend-api/agent-skills'

/** A skill stored here appears in the next composer that is mounted. */
export const pendingComposerSkillAtom = createExternalStore<AgentSkill | null>(null)

/** The same for the beginning of a question. */
export const pendingComposerTextAtom = createExternalStore<string | null>(null)

/** A question that is complete. The next chat page that is mounted sends it. */
export const pendingQuestionAtom = createExternalStore<SendInput | null>(null)

export function usePendingComposerSkill(onSkill: (skill: AgentSkill) => void): void {
  usePending(pendingComposerSkillAtom, onSkill)
}

export function usePendingComposerText(onText: (text: string) => void): void {
  usePending(pendingComposerTextAtom, onText)
}

export function usePendingQuestion(onQuestion: (question: SendInput) => void): void {
  usePending(pendingQuestionAtom, onQuestion)
}

function usePending<Value>(store: ExternalStore<Value | null>, onValue: (value: Value) => void): void {
  const value = useStore(store)
  useEffect(() => {
    if (value === null || store.get() !== value) return
    store.set(null)
    onValue(value)
  }, [store, value, onValue])
}

/*
 * Passes a chosen skill to a composer through a store that holds one at a time and is emptied on
 * delivery.
 */
import { useEffect } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import type { AgentSkill } from '#shared/backend-api/agent-skills'

/** A skill stored here appears in the next composer that is mounted. */
export const pendingComposerSkillAtom = createExternalStore<AgentSkill | null>(null)

export function usePendingComposerSkill(onSkill: (skill: AgentSkill) => void): void {
  const skill = useStore(pendingComposerSkillAtom)
  useEffect(() => {
    // The store is read again because another subscriber may have taken the skill since this
    // render.
    if (skill === null || pendingComposerSkillAtom.get() !== skill) return
    pendingComposerSkillAtom.set(null)
    onSkill(skill)
  }, [skill, onSkill])
}

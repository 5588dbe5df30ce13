import { useNavigate } from '@tanstack/react-router'
import { useMemo, useState } from 'react'
import { pendingComposerSkillAtom, pendingComposerTextAtom } from '#renderer/chat/composer/pending-composer-skill'
import { useAccessToken } from '#renderer/foundation/session/session'
import { skillsAiPrompt } from '#renderer/messages/skills'
import type { AgentSkill } from '#shared/backend-api/agent-skills'
import { useSkillToggleMutation } from './skill-mutations'

const NEW_CHAT = '/ai?focus=composer'

export interface SkillActions {
  isEnablePending(skillId: string): boolean
  /** Opens a new chat with the skill in its composer. */
  onUse(skill: AgentSkill): void
  onToggleEnable(skill: AgentSkill, enabled: boolean): void
  /** Opens a new chat that begins with the request for a skill. */
  onCreateAI(): void
}

export function useSkillActions(language: string): SkillActions {
  const token = useAccessToken()
  const navigate = useNavigate()
  const { mutateAsync: toggle } = useSkillToggleMutation({ token, language })
  const [pendingIds, setPendingIds] = useState<readonly string[]>([])

  return useMemo(
    () => ({
      isEnablePending: (skillId) => pendingIds.includes(skillId),
      onUse(skill) {
        pendingComposerSkillAtom.set(skill)
        void navigate({ href: NEW_CHAT })
      },
      onToggleEnable({ id: skillId }, nextEnabled) {
        setPendingIds((ids) => [...ids, skillId])
        toggle({ skillId, nextEnabled })
          // The mutation has said so, and the list shows what is stored.
          .catch(() => {})
          .finally(() => setPendingIds((ids) => ids.filter((id) => id !== skillId)))
      },
      onCreateAI() {
        pendingComposerTextAtom.set(skillsAiPrompt())
        void navigate({ href: NEW_CHAT })
      },
    }),
    [pendingIds, navigate, toggle],
  )
}

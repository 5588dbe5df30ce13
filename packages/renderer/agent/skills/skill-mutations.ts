import { useMutation, useQueryClient } from '@tanstack/react-query'
import { createAgentApiClient } from '#renderer/chat/engine/agent-api-client'
import { agentQueryKeys } from '#renderer/chat/engine/agent-query-keys'
import { showCommandError } from '#renderer/chat/engine/report-agent-errors'
import { currentAccessToken } from '#renderer/foundation/session/session'
import type { SkillDraft } from '#shared/backend-api/agent-skills'

export function useSkillToggleMutation({ token, language }: { token: string; language: string }) {
  const client = useQueryClient()
  const api = createAgentApiClient(token)
  return useMutation({
    mutationFn: ({ skillId, nextEnabled }: { skillId: string; nextEnabled: boolean }) =>
      nextEnabled ? api.enableSkill({ skillId, language }) : api.disableSkill({ skillId }),
    onError: (error) => showCommandError(error, 'skill-toggle'),
    onSettled(_, error) {
      const refreshed = Promise.all(
        [agentQueryKeys.skillsRoot(), agentQueryKeys.skillDetailRoot()].map((queryKey) =>
          client.invalidateQueries({ queryKey }),
        ),
      )
      // The new state shows before the switch can be used again. After a failure there is nothing to wait for.
      return error === null ? refreshed : undefined
    },
  })
}

/** A reply that arrives after the account has changed touches no cache. */
export function useSkillMutations({ token }: { token: string }) {
  const client = useQueryClient()
  const api = createAgentApiClient(token)
  const isCurrent = () => currentAccessToken() === token

  async function refreshLists(): Promise<void> {
    const queryKey = agentQueryKeys.skillsRoot()
    if (isCurrent()) await client.cancelQueries({ queryKey })
    if (isCurrent()) await client.invalidateQueries({ queryKey })
  }

  const save = useMutation({
    async mutationFn({ skillId, draft }: { skillId?: string; draft: SkillDraft }) {
      const skill = await (skillId === undefined ? api.createSkill(draft) : api.updateSkill({ ...draft, skillId }))
      const queryKey = agentQueryKeys.skillDetail(skill.id)
      if (isCurrent()) await client.cancelQueries({ queryKey, exact: true })
      if (isCurrent()) client.setQueryData(queryKey, skill)
      await refreshLists()
      return skill
    },
  })

  const remove = useMutation({
    async mutationFn(skillId: string) {
      try {
        await api.deleteSkill({ skillId })
      } catch (error) {
        if (isCurrent()) showCommandError(error, 'skill-delete')
        throw error
      }
      if (isCurrent()) client.removeQueries({ queryKey: agentQueryKeys.skillDetail(skillId), exact: true })
      await refreshLists()
    },
  })

  return { save, remove }
}

import { useMutation, useQueryClient } from '@tanstack/react-query'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import { showCommandError } from '#renderer/data/agent/report-agent-errors'
import { type FormText, saveFormText } from '#renderer/data/merge/form-text'
import { createOnce, type SentSlot, sendDeletion, sendEdit } from '#renderer/foundation/changes/send-once'
import { currentAccessToken } from '#renderer/foundation/session/session'
import type { AgentSkillDetail, SkillDraft } from '#shared/backend-api/agent-skills'
import type { OpenedSkill } from './skill-editor-dialog'

interface SkillSave {
  /** As it was opened; null for a new one. */
  readonly skill: OpenedSkill['skill']
  readonly slot: SentSlot<SkillDraft>
  readonly draft: SkillDraft
  readonly instruction: FormText
}

export function useSkillToggleMutation({ token, language }: { token: string; language: string }) {
  const client = useQueryClient()
  const api = createAgentApiClient(token)
  return useMutation({
    mutationFn: ({ skillId, nextEnabled }: { skillId: string; nextEnabled: boolean }) =>
      sendEdit<unknown>(() => (nextEnabled ? api.enableSkill({ skillId, language }) : api.disableSkill({ skillId }))),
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

  const create = (draft: SkillDraft, text: FormText, slot: SentSlot<SkillDraft>): Promise<AgentSkillDetail> =>
    createOnce({
      token,
      input: draft,
      slot,
      create: (input, key) => api.createSkill(input, { key }),
      edit: ({ id }, sent) => update(sent, id, draft, { ...text, base: text.base || sent.instruction }),
    })

  function update(opened: SkillDraft, skillId: string, written: SkillDraft, text: FormText): Promise<AgentSkillDetail> {
    let stored = opened
    return saveFormText(client, token, text, {
      id: skillId,
      async read() {
        stored = await api.getSkillDetail({ skillId })
        return stored.instruction
      },
      write(instruction, versions) {
        // What was not changed here may have been elsewhere.
        const name = written.name === opened.name ? stored.name : written.name
        const description = written.description === opened.description ? stored.description : written.description
        return sendEdit(() => api.updateSkill({ name, description, instruction, skillId, ...versions }))
      },
    })
  }

  const save = useMutation({
    async mutationFn({ skill: opened, slot, draft, instruction }: SkillSave) {
      const skill = await (opened ? update(opened, opened.id, draft, instruction) : create(draft, instruction, slot))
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
        await sendDeletion(() => api.deleteSkill({ skillId }))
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

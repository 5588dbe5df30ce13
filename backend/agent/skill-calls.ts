import { randomUUID } from 'node:crypto'
import * as api from '#shared/backend-api/agent-skills'
import { API_CODE } from '#shared/backend-api/codes'
import { matchesQuery } from '#shared/text/fold-text'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { ApiRefusal, requireText } from '../http/refusals'
import { readCursorPage } from './cursor-page'

function requireSkill({ data }: Account, skillId: string): api.AgentSkillDetail {
  const skill = data.skills.find(({ id }) => id === skillId)
  if (skill === undefined) throw new ApiRefusal(API_CODE.notFound, 'No such skill')
  return skill
}

function requireOwnSkill(account: Account, skillId: string): api.AgentSkillDetail {
  const skill = requireSkill(account, skillId)
  if (skill.role === 'system') throw new ApiRefusal(API_CODE.unauthorized, 'A built-in skill cannot be changed')
  return skill
}

/** A skill that the user writes is on at once. */
export function createSkill(account: Account, draft: api.SkillDraft): api.AgentSkillDetail {
  const skill: api.AgentSkillDetail = {
    id: randomUUID(),
    ...draft,
    icon: '',
    authorName: account.data.user.name,
    role: 'user',
    isEnabled: true,
  }
  account.data.skills.unshift(skill)
  return skill
}

export function addSkillCalls({ routes, files }: BackendServices): void {
  /** Pictures are stored as files, whose URLs expire. */
  const withIcon = <Skill extends api.AgentSkill>(account: Account, skill: Skill): Skill =>
    skill.icon === '' ? skill : { ...skill, icon: files.steadyUrlOf(account, skill.icon) }

  routes.read(api.listSkills, ({ account, body: { scope, domain, cursor, limit, keyword = '' } }) => {
    const skills = account.data.skills
      .filter((skill) => (scope === 'explore' || skill.isEnabled) && (domain === undefined || skill.domain === domain))
      .filter(({ name, description }) => matchesQuery(`${name} ${description}`, keyword))
    const { items, nextCursor } = readCursorPage(skills, cursor, limit)
    return { items: items.map((skill) => withIcon(account, skill)), nextCursor }
  })

  routes.read(api.getSkillDetail, ({ account, query: { skillId } }) =>
    withIcon(account, requireSkill(account, skillId)),
  )

  routes.answer(api.enableSkill, ({ account, body: { skillId } }) => {
    requireSkill(account, skillId).isEnabled = true
  })

  routes.answer(api.disableSkill, ({ account, body: { skillId } }) => {
    requireSkill(account, skillId).isEnabled = false
  })

  routes.change(api.createSkill, requireOwnSkill, ({ account, body }) => createSkill(account, body).id)

  routes.answer(api.updateSkill, ({ account, body: { skillId, replaces, ...draft } }) => {
    const skill = requireOwnSkill(account, skillId)
    requireText(replaces, skill.instruction)
    return Object.assign(skill, draft)
  })

  routes.answer(api.deleteSkill, ({ account, body: { skillId } }) => {
    const skill = requireOwnSkill(account, skillId)
    account.data.skills = account.data.skills.filter((other) => other !== skill)
  })
}

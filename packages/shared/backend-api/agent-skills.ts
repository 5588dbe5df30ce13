import { z } from 'zod'
import { defineCall, noData, replaces } from './call'
import { lenientList, lenientText } from './lenient'

export const skillSchema = z.object({
  id: z.string(),
  name: z.string(),
  description: z.string().catch(''),
  /** An image URL; used for built-in skills only. */
  icon: z.string().catch(''),
  authorName: z.string().catch(''),
  role: z.enum(['system', 'user']).catch('user'),
  isEnabled: z.boolean().catch(false),
  domain: lenientText,
})
export type AgentSkill = z.infer<typeof skillSchema>

const skillDetailSchema = skillSchema.extend({
  /** Markdown. A link such as `[1](#note:<reference id>)` leads to the note of one of the references. */
  instruction: z.string().catch(''),
  references: lenientList(z.object({ id: z.string(), noteId: z.string() })),
})
export type AgentSkillDetail = z.infer<typeof skillDetailSchema>

const skillDraftSchema = z.strictObject({ name: z.string(), description: z.string(), instruction: z.string() })
export type SkillDraft = z.infer<typeof skillDraftSchema>

const skillId = z.string()

export const listSkills = defineCall({
  method: 'POST',
  path: '/agent/skill/list',
  body: z.strictObject({
    scope: z.enum(['enabled', 'explore', 'recents']),
    language: z.string(),
    sort: z.literal('recent').optional(),
    limit: z.number().optional(),
    domain: z.string().optional(),
    keyword: z.string().optional(),
    cursor: z.string().optional(),
  }),
  reply: z.object({
    items: lenientList(skillSchema).transform((items) => items ?? []),
    nextCursor: z.string().nullish(),
  }),
})

export const getSkillDetail = defineCall({
  method: 'GET',
  path: '/agent/skill/detail',
  query: z.strictObject({ skillId }),
  reply: skillDetailSchema,
})

export const enableSkill = defineCall({
  method: 'POST',
  path: '/agent/skill/enable',
  body: z.strictObject({ skillId, language: z.string() }),
  reply: noData,
})

export const disableSkill = defineCall({
  method: 'POST',
  path: '/agent/skill/disable',
  body: z.strictObject({ skillId }),
  reply: noData,
})

export const createSkill = defineCall({
  method: 'POST',
  path: '/agent/skill/create',
  body: skillDraftSchema,
  reply: skillDetailSchema,
})

/** `replaces` names the instruction. */
export const updateSkill = defineCall({
  method: 'POST',
  path: '/agent/skill/update',
  body: skillDraftSchema.extend({ skillId, replaces }),
  reply: skillDetailSchema,
})

export const deleteSkill = defineCall({
  method: 'POST',
  path: '/agent/skill/delete',
  body: z.strictObject({ skillId }),
  reply: noData,
})

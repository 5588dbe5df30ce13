import { z } from 'zod'
import { defineCall, noData } from './call'
import { lenientList } from './lenient'

/** Clients treat every unknown status as paused. */
export const SCHEDULE_STATUS = { active: 1, paused: 2, finished: 3 } as const

const scheduledTaskSchema = z.object({
  taskId: z.string(),
  title: z.string().catch(''),
  prompt: z.string().catch(''),
  status: z.number(),
  /** "app", or the id of a messaging channel. */
  channel: z.string().catch('app'),
  externalChatId: z.string().nullish(),
  sessionId: z.string().nullish(),
  completedAt: z.string().nullish(),
  nextRunAt: z.string().nullish(),
  /** The lines of an iCalendar event. */
  rule: z.string().catch(''),
})
export type ScheduledTask = z.infer<typeof scheduledTaskSchema>

const patchSchema = z.strictObject({
  title: z.string().optional(),
  prompt: z.string().optional(),
  channel: z.string().optional(),
  externalChatId: z.string().nullish(),
  rule: z.string().optional(),
})
export type ScheduleTaskPatch = z.infer<typeof patchSchema>

const taskId = z.string()

export const listSchedules = defineCall({
  method: 'POST',
  path: '/agent/schedule/list',
  body: z.strictObject({
    includeDisabled: z.boolean(),
    includeCompleted: z.boolean(),
    limit: z.number(),
    keyword: z.string().optional(),
    cursor: z.string().optional(),
  }),
  reply: z.object({
    items: lenientList(scheduledTaskSchema).transform((items) => items ?? []),
    nextCursor: z.string().nullish(),
  }),
})
export type SchedulePage = z.infer<typeof listSchedules.reply>

export const setScheduleStatus = defineCall({
  method: 'POST',
  path: '/agent/schedule/status',
  body: z.strictObject({ taskId, status: z.literal([SCHEDULE_STATUS.active, SCHEDULE_STATUS.paused]) }),
  reply: scheduledTaskSchema,
})

export const updateSchedule = defineCall({
  method: 'POST',
  path: '/agent/schedule/update',
  body: z.strictObject({ taskId, patch: patchSchema }),
  reply: scheduledTaskSchema,
})

export const deleteSchedule = defineCall({
  method: 'POST',
  path: '/agent/schedule/delete',
  body: z.strictObject({ taskId }),
  reply: noData,
})

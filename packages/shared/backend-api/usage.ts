import { z } from 'zod'
import { defineCall } from './call'
import { lenientFlag, lenientList, lenientNumber, lenientText } from './lenient'

export const USAGE_CATEGORIES = ['all', 'chat', 'transcription', 'dictation'] as const
export type UsageCategory = (typeof USAGE_CATEGORIES)[number]

const usageRecordSchema = z.object({
  id: z.union([z.string(), z.number().transform(String)]),
  /** Epoch milliseconds. */
  createTime: z.number(),
  /** What was used: a category, or why credits were added. */
  feature: z.string().catch(''),
  tier: lenientText,
  /** "INCOME" adds to the account; anything else is a use. */
  direction: lenientText,
  amount: z.number(),
  /** The note or chat that it was used for. */
  sourceTitle: lenientText,
  muted: lenientFlag,
})
export type UsageRecord = z.infer<typeof usageRecordSchema>

/** Newest first. */
export const getUsageDetail = defineCall({
  method: 'POST',
  path: '/usage/detail',
  body: z.strictObject({
    /** Epoch milliseconds; `to` is not included. */
    bounds: z.strictObject({ from: z.number().optional(), to: z.number().optional() }),
    category: z.enum(USAGE_CATEGORIES),
    /** From 1. */
    page: z.number().int().min(1),
    size: z.number().int().min(1).max(100),
  }),
  reply: z.object({ records: lenientList(usageRecordSchema), total: lenientNumber }).nullish(),
})

import { z } from 'zod'
import { defineCall, noData, replaces } from './call'

export const userSchema = z.object({
  uid: z.string().min(1).max(256),
  name: z.string(),
  createTime: z.number(),
  avatar: z.string().optional(),
  email: z.string().optional(),
  phone: z.string().optional(),
  language: z.string().optional(),
  region: z.string().optional(),
  loginTime: z.number().optional(),
  bindings: z.array(z.unknown()).optional(),
})
export type User = z.infer<typeof userSchema>

// The backend may send a number for a text or the reverse, and null for a missing field.
const scalar = z.union([z.string(), z.number()])

const userProfileDtoSchema = z.object({
  uid: scalar,
  name: scalar,
  createTime: scalar,
  avatar: scalar.nullish(),
  email: scalar.nullish(),
  phone: scalar.nullish(),
  language: scalar.nullish(),
  region: scalar.nullish(),
  loginTime: scalar.nullish(),
  bindings: z.array(z.unknown()).nullish(),
})
export type UserProfileDto = z.infer<typeof userProfileDtoSchema>

export const getUserProfile = defineCall({ method: 'GET', path: '/user/profile', reply: userProfileDtoSchema })

export const updateUserProfile = defineCall({
  method: 'POST',
  path: '/user/profile/update',
  body: z.strictObject({ name: z.string() }),
  reply: userProfileDtoSchema,
})

export const saveUserAvatar = defineCall({
  method: 'POST',
  path: '/user/saveUserAvatar',
  body: z.strictObject({ fileKeys: z.tuple([z.string()]) }),
  reply: noData,
})

const setting = { key: z.string(), value: z.string() }

export const listUserSettings = defineCall({
  method: 'GET',
  path: '/user/setting/list',
  reply: z.object({ settings: z.array(z.object(setting)).default([]) }).nullish(),
})

/** Only the keys given change, and none when one no longer has the value that it `replaces`. */
export const updateUserSettings = defineCall({
  method: 'POST',
  path: '/user/setting/update',
  body: z.strictObject({ settings: z.array(z.strictObject({ ...setting, replaces })) }),
  reply: noData,
})

/** Bytes; also the `data` of a refusal because the account is full. */
export const storageUseSchema = z.object({
  usedSize: z.number(),
  limitSize: z.number(),
  reservedBytes: z.number().optional(),
})
export type StorageUse = z.infer<typeof storageUseSchema>

export const getStorageUse = defineCall({ method: 'GET', path: '/user/storage', reply: storageUseSchema })

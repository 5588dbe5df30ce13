import type { QueryClient } from '@tanstack/react-query'
import type { z } from 'zod'
import { formatBytes } from '#renderer/foundation/browser/format'
import { systemConfigQuery } from '#renderer/foundation/system-config'
import * as m from '#renderer/messages/uploads'
import { type AppConfig, attachmentRulesSchema } from '#shared/backend-api/app-config'
import type { CallForm } from '#shared/backend-api/call'
import type { uploadFile } from '#shared/backend-api/files'
import { fileExtensionOf, fileKindOf } from '#shared/files/file-kind'
import { readJsonList } from './model/stored-json'

export type UploadType = CallForm<typeof uploadFile>['type']
type AttachmentSizeRule = z.infer<typeof attachmentRulesSchema.element>

export interface AttachmentSizeLimits {
  readonly rules: AttachmentSizeRule[] | null
  readonly audioMaxBytes: number | null
}

export interface UploadCandidate {
  readonly name: string
  readonly size: number
  /** The MIME type. */
  readonly type?: string
}

/** The MIME type of a folder among dropped files, where the browser gives none. */
export const FOLDER_TYPE = 'inode/directory'

const MIB = 1024 * 1024
const RULES_STALE_MS = 5 * 60_000

let lastLimits: AttachmentSizeLimits = { rules: null, audioMaxBytes: null }

export function parseAttachmentSizeRules(appConfigs: AppConfig['appConfigs']): AttachmentSizeLimits {
  const settingOf = (name: string) => appConfigs.find((config) => config.name === name)?.value.trim()
  const entries = readJsonList(settingOf('attachments_max_size')) ?? []
  const rules = entries.flatMap((entry) => attachmentRulesSchema.element.safeParse(entry).data ?? [])
  // A blank value means no limit, although it converts to 0.
  const audioMib = Number(settingOf('audio_max_file_size') || Number.NaN)
  return {
    rules: rules.length > 0 ? rules : null,
    audioMaxBytes: Number.isFinite(audioMib) && audioMib >= 0 ? audioMib * MIB : null,
  }
}

/** What may be uploaded. While the rules are unknown every file is accepted, and the backend decides. */
export const uploadRules = {
  cached: (): AttachmentSizeLimits => lastLimits,

  async current(client: QueryClient, token: string): Promise<AttachmentSizeLimits> {
    const query = { ...systemConfigQuery(token), staleTime: RULES_STALE_MS, retry: false }
    const adopt = (config?: AppConfig) => {
      if (config !== undefined) lastLimits = parseAttachmentSizeRules(config.appConfigs)
    }
    // The last known rules serve until the backend answers, and while it cannot be reached.
    adopt(client.getQueryData(query.queryKey))
    // The request reports its own failure.
    adopt(await client.fetchQuery(query).catch(() => undefined))
    return lastLimits
  },

  find: findRule,

  /** Whether this kind of file is accepted, up to some size. */
  accepts: (limits: AttachmentSizeLimits, file: UploadCandidate, type: UploadType): boolean =>
    maxBytesOf(limits, file, type) !== null,

  /** Why the file cannot be uploaded, in the user's words; null when it can. */
  validate(file: UploadCandidate, limits: AttachmentSizeLimits, type = uploadTypeOf(file)): string | null {
    if (file.type === FOLDER_TYPE) return m.uploadFolderRefused({ name: file.name })
    const maxBytes = maxBytesOf(limits, file, type)
    if (maxBytes === null) return m.uploadTypeNotAccepted({ name: file.name })
    return file.size > maxBytes ? m.uploadTooLarge({ name: file.name, limit: formatBytes(maxBytes) }) : null
  },
}

function findRule({ rules }: AttachmentSizeLimits, fileName: string): AttachmentSizeRule | undefined {
  const extension = fileExtensionOf(fileName)
  return rules?.find(({ extensions }) => extensions.some((entry) => entry.toLowerCase() === extension))
}

/** Null for a kind of file that is not accepted at any size. */
function maxBytesOf(limits: AttachmentSizeLimits, file: UploadCandidate, type: UploadType): number | null {
  if (type === 'audio') return limits.audioMaxBytes ?? Number.POSITIVE_INFINITY
  const rule = findRule(limits, file.name)
  if (rule !== undefined) return rule.maxBytes
  if (limits.rules === null || type === 'video' || type === 'avatar') return Number.POSITIVE_INFINITY
  return limits.rules.find(({ extensions }) => extensions.includes('*'))?.maxBytes ?? null
}

function uploadTypeOf({ name, type }: UploadCandidate): UploadType {
  const kind = fileKindOf(name, type)
  return kind === 'image' || kind === 'audio' || kind === 'video' ? kind : 'document'
}

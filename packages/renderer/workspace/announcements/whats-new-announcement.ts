import { z } from 'zod'
import { isSafeHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

const MAX_DOCUMENT_LENGTH = 200_000

const documentSchema = z.object({
  announcement: z.object({
    id: z.string().min(1),
    image_url: z.string().nullish(),
    locales: z.record(z.string(), z.unknown()),
  }),
})
const textsSchema = z.object({ title: z.string(), content: z.string() })

export interface WhatsNewAnnouncement {
  readonly id: string
  readonly imageUrl?: string
  readonly title: string
  readonly content: string
}

/** Reads the service's announcement in the language that is closest to the user's. Null when there is nothing to show. */
export function parseWhatsNewAnnouncement(text: string | undefined, locale: string): WhatsNewAnnouncement | null {
  if (text === undefined || text.length > MAX_DOCUMENT_LENGTH) return null
  const announcement = parseJsonAs(documentSchema, text)?.announcement
  if (announcement === undefined) return null
  const related = locale.startsWith('zh') ? 'zh-CN' : locale.split('-', 1)[0]
  for (const candidate of [locale, related, 'en', 'zh-CN']) {
    const texts = textsSchema.safeParse(announcement.locales[candidate ?? '']).data
    if (texts === undefined) continue
    const address = announcement.image_url?.trim() ?? ''
    return { id: announcement.id, ...texts, imageUrl: isSafeHttpUrl(address) ?? undefined }
  }
  return null
}

import type { Source } from '#renderer/data/agent/agent-stream-events'
import { isSafeHttpUrl, toHttpUrl } from '#shared/diagnostic-feedback/http-url'

export type SourceTarget =
  { readonly kind: 'web'; readonly href: string } | { readonly kind: 'note' | 'chat'; readonly id: string }

/** The URL if it can be opened safely. Links and images of a reply are the model's text, and are used only through this. */
export function safeLink(url: string | undefined): string | undefined {
  return isSafeHttpUrl(url ?? '') ?? undefined
}

export function hostOf(url: string | undefined): string | undefined {
  const link = toHttpUrl(url ?? '')
  return link === null ? undefined : new URL(link).hostname.replace(/^www\./, '')
}

/** "example" for news.example.co.uk. */
export function brandOf(url: string | undefined): string | undefined {
  const host = hostOf(url)
  if (host === undefined || /^[\d.]+$|:/.test(host)) return host
  return host
    .replace(/\.(?:(?:co|com|org|net|ac|gov|edu)\.[a-z]{2}|[^.]+)$/, '')
    .split('.')
    .at(-1)
}

export function sourceTargetOf({ sourceType, url, noteId, sessionId }: Source): SourceTarget | undefined {
  if (sourceType === 'web') {
    const href = safeLink(url)
    return href === undefined ? undefined : { kind: 'web', href }
  }
  if (noteId?.trim()) return { kind: 'note', id: noteId.trim() }
  const id = sourceType === 'chat' && (sessionId?.trim() || /\/ai\/([\w-]+)/.exec(url ?? '')?.[1])
  return id ? { kind: 'chat', id } : undefined
}

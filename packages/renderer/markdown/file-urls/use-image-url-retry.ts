/*
 * Turns an address and a count of load errors into the `src` that an image element should use
 * next. The count is an index into a short list of candidates, and it starts again at 0 when the
 * address changes.
 */
import { useState } from 'react'

const THUMBNAIL_QUERY = 'imageMogr2/thumbnail/!540x540r/quality/75'

export function toThumbnailUrl(address: string): string {
  const url = address.trim()
  if (!/^https?:/i.test(url) || url.includes('imageMogr2/')) return url
  return `${url}${url.includes('?') ? '&' : '?'}${THUMBNAIL_QUERY}`
}

/** Offers the thumbnail, after an error the full image, and after another error no `src`. */
export function useImageUrlRetry(address: string | null | undefined): { src: string | undefined; onError(): void } {
  const url = address?.trim() ?? ''
  const [failures, setFailures] = useState({ url, count: 0 })
  if (failures.url !== url) setFailures({ url, count: 0 })
  // The set drops the duplicate where an address has no thumbnail form, as with a `data:` URL, so
  // one error is enough to reach `undefined`.
  const candidates = url === '' ? [] : [...new Set([toThumbnailUrl(url), url])]
  return { src: candidates[failures.count], onError: () => setFailures({ url, count: failures.count + 1 }) }
}

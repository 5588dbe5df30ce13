import { getPlatform } from '#renderer/foundation/platform/platform'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'

/** Opens a web address in the system browser. Any other address is ignored. */
export function openWebLink(href: string): void {
  const url = toHttpUrl(href)
  if (url === null) return
  const platform = getPlatform()
  if (platform.env.target === 'web') window.open(url, '_blank', 'noopener,noreferrer')
  else platform.system.openExternal(url).catch((error: unknown) => console.warn('The link was not opened', error))
}

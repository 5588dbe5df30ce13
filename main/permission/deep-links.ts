import type { Os } from '#main/lib/host-platform'
import type { MainLogger } from '#main/lib/logger'
import { validateExternalUrl } from '#main/windows/external-url'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { PERMISSION_ADAPTERS } from './registry'

export interface PermissionPaneOptions {
  readonly os: Os
  readonly log: MainLogger
  /** Opens a URL with the system, or fails. */
  openExternal(url: string): Promise<void>
}

/** Opens the place in the system's settings where the user decides on a permission. */
export async function openPermissionPane(
  key: PermissionKey,
  { os, log, openExternal }: PermissionPaneOptions,
): Promise<void> {
  const { settingsAnchor } = PERMISSION_ADAPTERS[key]
  const result = validateExternalUrl(`x-apple.systempreferences:com.apple.preference.security?${settingsAnchor}`, os)
  if (result.valid) await openExternal(result.url.href)
  else log.warn('permission', 'deep link blocked by url validator', { key, reason: result.reason })
}

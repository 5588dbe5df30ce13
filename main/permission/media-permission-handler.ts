import type { Session } from 'electron'
import { createTrustedRequesterPredicate, type SenderPolicy } from '#main/ipc/trusted-sender'
import type { MainLogger } from '#main/lib/logger'
import type { PermissionVerdict } from '#shared/permission-domain/grant'
import { PERMISSION_KEYS, type PermissionKey } from '#shared/permission-domain/registry'
import { PERMISSION_ADAPTERS } from './registry'

interface MediaPermissionSource {
  request(key: PermissionKey): Promise<PermissionVerdict>
  refresh(key: PermissionKey): void
}

export interface MediaPermissionHandlerOptions extends MediaPermissionSource {
  readonly session: Pick<Session, 'setPermissionRequestHandler' | 'setPermissionCheckHandler'>
  readonly senders: Pick<SenderPolicy, 'isTrusted'>
  readonly pageOrigins: readonly string[]
  readonly log: MainLogger
}

/** Asks the system for every device that a page wants, and returns whether none of them was refused. */
async function decideMediaPermission(
  { request, refresh }: MediaPermissionSource,
  permission: string,
  mediaTypes: readonly string[] = [],
): Promise<boolean> {
  if (permission !== 'media') return true
  let isAllowed = true
  for (const key of PERMISSION_KEYS) {
    const { mediaRequestType } = PERMISSION_ADAPTERS[key]
    if (mediaRequestType === undefined || !mediaTypes.includes(mediaRequestType)) continue
    const verdict = await request(key)
    refresh(key)
    if (verdict.kind === 'settled' && !verdict.granted) isAllowed = false
  }
  return isAllowed
}

/**
 * Handles permission requests of pages. The system grants permissions to the whole application, so a foreign page, such
 * as an attached file in a frame, would inherit them: it is refused here.
 */
export function installMediaPermissionHandler(options: MediaPermissionHandlerOptions): void {
  const { session, senders, log } = options
  const isOwnOrigin = createTrustedRequesterPredicate(options.pageOrigins)

  session.setPermissionRequestHandler((page, permission, answer, details) => {
    // A recording opens the microphone in a hidden frame, which has our page's origin.
    const isOwnFrame = details.isMainFrame || ('securityOrigin' in details && isOwnOrigin(details.securityOrigin ?? ''))
    if (!isOwnFrame || !senders.isTrusted({ sender: page, senderFrame: page.mainFrame })) {
      log.warn('permission', 'refused a permission to a foreign page', { permission })
      answer(false)
      return
    }
    const mediaTypes = 'mediaTypes' in details ? details.mediaTypes : []
    decideMediaPermission(options, permission, mediaTypes).then(answer, (error: Error) => {
      log.warn('permission', 'media permission proxy failed', { error: error.message })
      // The system still guards the device itself.
      answer(true)
    })
  })
  session.setPermissionCheckHandler((_page, _permission, origin) => isOwnOrigin(origin))
}

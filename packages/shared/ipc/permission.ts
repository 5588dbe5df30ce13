import { z } from 'zod'
import { PERMISSION_ACCESS_CONTEXTS, type PermissionAccessContext } from '../permission-domain/access'
import { PERMISSION_READING_VALUES } from '../permission-domain/readings'
import { PERMISSION_KEYS } from '../permission-domain/registry'
import { PERMISSION_AVAILABILITY_VALUES, type PermissionSnapshot } from '../permission-domain/snapshot'
import { platformChannels } from './channels'
import { request } from './contract'

const permissionKeySchema = z.enum(PERMISSION_KEYS, { error: 'Invalid key' })

const permissionSnapshotSchema = z.object({
  entries: z.record(
    z.enum(PERMISSION_KEYS),
    z.object({ reading: z.enum(PERMISSION_READING_VALUES), availability: z.enum(PERMISSION_AVAILABILITY_VALUES) }),
  ),
})

export interface PermissionAccessOptions {
  /** Asks for a run in which the user tries the feature. */
  readonly practice?: boolean
}

/** How the user left the access window. */
export interface PermissionAccessExit {
  readonly context: PermissionAccessContext
  readonly kind: 'completed' | 'dismissed'
}

export const permissionRequests = {
  [platformChannels.permission.getSnapshot]: request({ args: [], reply: permissionSnapshotSchema }),
  [platformChannels.permission.grant]: request({ args: [permissionKeySchema], reply: permissionSnapshotSchema }),
  [platformChannels.permission.recheck]: request({ args: [permissionKeySchema], reply: z.void() }),
  [platformChannels.permission.openPane]: request({ args: [permissionKeySchema], reply: z.void() }),
  [platformChannels.permissionAccess.open]: request({
    args: [
      z.enum(PERMISSION_ACCESS_CONTEXTS, { error: 'Invalid context' }),
      // Anything that asks for no practice run means an ordinary one.
      z.custom<PermissionAccessOptions>(() => true).optional(),
    ],
    reply: z.void(),
  }),
  [platformChannels.permissionAccess.finish]: request({ args: [], reply: z.void() }),
  [platformChannels.permissionAccess.dismiss]: request({ args: [], reply: z.void() }),
}

export interface PermissionPushes {
  [platformChannels.permission.changed]: PermissionSnapshot
  [platformChannels.permissionAccess.exit]: PermissionAccessExit
}

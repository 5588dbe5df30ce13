import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

// Pages show these two in the user's language.
export const UPDATE_CHECK_TIMEOUT_MESSAGE = 'Update check timed out. Please try again.'
export const UPDATE_WINDOW_CLOSE_MESSAGE = 'Could not close all windows for the update. Please try again.'

const updaterSnapshotSchema = z.object({
  /** Whether this build can update itself. */
  updatesEnabled: z.boolean(),
  phase: z.enum(['idle', 'checking', 'downloading', 'downloaded', 'up-to-date', 'installing', 'error']),
  currentVersion: z.string().optional(),
  /** The version that has been downloaded. */
  availableVersion: z.string().optional(),
  /** Only in the phase "error". */
  lastError: z.string().optional(),
  /** When the last check began, in ISO 8601. */
  lastCheckedAt: z.string().optional(),
})

export type UpdaterSnapshot = Readonly<z.infer<typeof updaterSnapshotSchema>>
export type UpdaterPhase = UpdaterSnapshot['phase']

const COMPARED = [
  'updatesEnabled',
  'phase',
  'currentVersion',
  'availableVersion',
  'lastError',
  'lastCheckedAt',
] as const satisfies readonly (keyof UpdaterSnapshot)[]

export function isSameUpdaterSnapshot(a: UpdaterSnapshot, b: UpdaterSnapshot): boolean {
  return COMPARED.every((field) => a[field] === b[field])
}

export const updaterRequests = {
  [platformChannels.updater.getState]: request({ args: [], reply: updaterSnapshotSchema }),
  [platformChannels.updater.check]: request({ args: [], reply: z.object({ hasUpdate: z.boolean() }) }),
  [platformChannels.updater.install]: request({ args: [], reply: z.void() }),
}

export interface UpdaterPushes {
  [platformChannels.updater.state]: UpdaterSnapshot
}

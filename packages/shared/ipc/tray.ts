import { z } from 'zod'
import { RING_CONNECTION_STATES } from '../ring-domain/ring-snapshot'
import { platformChannels } from './channels'
import { request } from './contract'

export const TRAY_RING_STATUS_KEYS = RING_CONNECTION_STATES

const label = z.string().regex(/\S/)

const labels = <const Key extends string>(keys: readonly Key[]) =>
  z.object(Object.fromEntries(keys.map((key) => [key, label])) as Record<Key, typeof label>)

const appMenuLabelsSchema = labels(['settings', 'voiceInputResult', 'openVoiceInputChat', 'diagnosticFeedback'])

const trayRingLabelsSchema = labels([
  'deviceNameFallback',
  'battery',
  'charging',
  'chargingFull',
  'notCharging',
  'signal',
  'connect',
  'connectionLimit',
]).extend({ signalQuality: labels(['good', 'fair', 'weak']), status: labels(TRAY_RING_STATUS_KEYS) })

const trayMenuLabelsSchema = labels(['open', 'newChat', 'newNote', 'quit']).extend({
  ring: trayRingLabelsSchema.optional(),
  appMenu: appMenuLabelsSchema.optional(),
})

export type AppMenuLabels = z.infer<typeof appMenuLabelsSchema>
export type TrayRingLabels = z.infer<typeof trayRingLabelsSchema>
export type TrayMenuLabels = z.infer<typeof trayMenuLabelsSchema>

export function isTrayMenuLabels(value: unknown): value is TrayMenuLabels {
  return trayMenuLabelsSchema.safeParse(value).success
}

export const trayRequests = {
  [platformChannels.tray.setLabels]: request({
    args: [
      z.custom<TrayMenuLabels>(
        isTrayMenuLabels,
        'Invalid tray labels: open/newChat/newNote/quit must be non-empty strings',
      ),
    ],
    reply: z.void(),
  }),
}

export type TrayAction = 'new-chat' | 'new-note'

export interface TrayPushes {
  [platformChannels.tray.navigate]: TrayAction
}

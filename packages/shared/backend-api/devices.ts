import { z } from 'zod'
import { defineCall, noData } from './call'

export const DEVICE_TYPE_RING = 'ring'

/** `sn` is the ring's MAC address in its canonical form. */
const deviceShape = { deviceType: z.literal(DEVICE_TYPE_RING), sn: z.string().min(1) }

const bindingMetaSchema = z.strictObject({
  source: z.literal('desktop'),
  appName: z.string(),
  bluetoothName: z.string(),
  mac: z.string(),
  systemUuid: z.string().nullable(),
  ringSn: z.null(),
  cachedSn: z.null(),
  primary: z.boolean(),
})
export type RingBindingMeta = z.infer<typeof bindingMetaSchema>

const bindingSchema = z.strictObject({ ...deviceShape, meta: bindingMetaSchema.optional() })

/** The core also accepts older spellings of this reply. The owner's `uid` may be only the end of the user's id. */
export const getDeviceStatus = defineCall({
  method: 'GET',
  path: '/device/status',
  query: z.strictObject(deviceShape),
  reply: z.object({
    bound: z.boolean(),
    sn: z.string(),
    owner: z.object({ uid: z.string(), loginType: z.string(), displayName: z.string() }).nullable(),
  }),
})

/** Also takes a ring over from another account. */
export const bindDevice = defineCall({ method: 'POST', path: '/device/bind', body: bindingSchema, reply: noData })

/** Also succeeds for a ring that is not bound. */
export const unbindDevice = defineCall({ method: 'POST', path: '/device/unbind', body: bindingSchema, reply: noData })

export const checkDeviceFirmware = defineCall({
  method: 'POST',
  path: '/device/firmware/check',
  body: z.strictObject({
    deviceType: z.literal(DEVICE_TYPE_RING),
    hardwareVersion: z.string().min(1),
    currentVersionName: z.string().min(1),
    channel: z.literal('stable'),
  }),
  reply: z.object({
    updateAvailable: z.boolean(),
    versionName: z.string().trim().nullish(),
    versionCode: z.number().min(0).nullish(),
    otaScheme: z.string().trim().nullish(),
    downloadUrl: z.string().trim().nullish(),
    sha256: z.string().trim().toLowerCase().nullish(),
    fileSize: z.int().min(0).nullish(),
    releaseNotes: z.string().trim().nullish(),
    direction: z.string().trim().nullish(),
  }),
})
export type RingFirmwarePackage = z.output<typeof checkDeviceFirmware.reply>

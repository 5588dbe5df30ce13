// What the SDK and the simulator exchange, as lines of JSON. Every scan, connection and firmware update has a socket
// of its own and ends when that closes, so a process that dies frees everything it held.
import { z } from 'zod'
import { RING_SDK_ERROR_CODES } from '#shared/ring-domain/ring-errors'

export const RING_COMMANDS = [
  'initializeGestureRecording',
  'syncTime',
  'getBatteryStatus',
  'getVersion',
  'getHardwareVersion',
  'systemControl',
  'getBtName',
  'setBtName',
  'readRssi',
  'formatFs',
  'pauseRecording',
] as const

export type RingCommandName = (typeof RING_COMMANDS)[number]

export const radioRequestSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('scan') }),
  z.object({ type: z.literal('connect'), deviceId: z.string() }),
  z.object({ type: z.literal('update'), deviceId: z.string(), firmwareBase64: z.string() }),
  z.object({ type: z.literal('command'), id: z.number(), command: z.enum(RING_COMMANDS), name: z.string().optional() }),
])

const failureSchema = z.object({ code: z.enum(RING_SDK_ERROR_CODES), message: z.string() })

export const radioMessageSchema = z.discriminatedUnion('type', [
  // The scan runs, the ring is connected, or the update is complete.
  z.object({ type: z.literal('done') }),
  // The last message of its socket.
  z.object({ type: z.literal('failed'), failure: failureSchema }),
  z.object({
    type: z.literal('advertisement'),
    id: z.string(),
    name: z.string(),
    rssi: z.number(),
    isCharger: z.boolean(),
    manufacturerDataBase64: z.string(),
  }),
  z.object({
    type: z.literal('reply'),
    id: z.number(),
    value: z.unknown().optional(),
    failure: failureSchema.optional(),
  }),
  z.object({ type: z.literal('key'), keyCode: z.number() }),
  z.object({ type: z.literal('audio'), seq: z.number(), channels: z.number(), pcm: z.array(z.number()) }),
  z.object({ type: z.literal('response'), parsed: z.looseObject({ kind: z.string() }) }),
  z.object({ type: z.literal('progress'), percent: z.number(), phase: z.string() }),
])

export type RadioRequest = z.infer<typeof radioRequestSchema>
export type RadioMessage = z.infer<typeof radioMessageSchema>
export type RadioFailure = z.infer<typeof failureSchema>

/** Why the radio refuses everything. The application recognises these by their wording. */
export const RADIO_FAILURES = {
  off: { code: 'ERR_RING_TRANSPORT', message: 'Bluetooth is off.' },
  denied: { code: 'ERR_RING_TRANSPORT', message: 'Permission denied: this application may not use Bluetooth.' },
  missing: { code: 'ERR_RING_TRANSPORT', message: 'There is no Bluetooth adapter.' },
} as const satisfies Record<string, RadioFailure>

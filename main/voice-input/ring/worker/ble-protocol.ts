// Everything that crosses between the core and the Bluetooth worker. Each side checks what it receives and then uses
// the value as it came, so the extra keys of a loose record reach their consumers.
import { z } from 'zod'
import { isPlainRecord } from '#shared/diagnostic-feedback/plain-record'
import { isRingSdkErrorCode, RING_SDK_ERROR_CODES, RingSdkError } from '#shared/ring-domain/ring-errors'
import { audioDiscontinuityPayloadSchema, type RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'
import { readField } from '../cause-chain'

const RING_HID_PIXEL_MIN = 1
const RING_HID_PIXEL_MAX = 65_535
/**
 * Loose records keep keys that they don't know, so these must be refused by name before a consumer
 * copies or merges the record.
 */
const RESERVED_KEYS = ['__proto__', 'constructor', 'prototype']

/**
 * Looks at one level only, which is why nested records are wrapped in `record` again. Only own
 * keys count: `{}` passes although it inherits `constructor`, while `{ constructor: 1 }` fails.
 */
function isWireRecord(value: unknown): boolean {
  if (typeof value !== 'object' || value === null || !isPlainRecord(value)) return false
  return !RESERVED_KEYS.some((key) => Object.hasOwn(value, key))
}

/**
 * The check runs on the raw value and stops the parse when it fails, so the schema sees nothing
 * but plain records.
 */
const record = <Output>(schema: z.ZodType<Output>) => z.unknown().refine(isWireRecord).pipe(schema)

/**
 * Ids start at 1 and must be whole, so 0 and 1.5 are refused.
 */
const id = z.int().min(1)
const deviceId = z.string().min(1)
const hidDimension = z.int().min(RING_HID_PIXEL_MIN).max(RING_HID_PIXEL_MAX)
/**
 * A plain array such as `[1]` is refused, and a Node `Buffer` passes because it is a subclass.
 * Neither the length nor the content is checked.
 */
const bytes = z.custom<Uint8Array>((value) => value instanceof Uint8Array)
const samples = z.custom<Int16Array>((value) => value instanceof Int16Array)

/**
 * An unknown `code` would make the whole message invalid, so `serializeWorkerError` leaves such a
 * code out.
 */
const errorRecord = record(z.strictObject({ message: z.string(), code: z.enum(RING_SDK_ERROR_CODES).optional() }))

/**
 * The first three durations must be above 0 when present. `timeoutMs`, `mtu` and `prn` may be any
 * finite number, and unknown keys are let through.
 */
const otaOptions = record(
  z.looseObject({
    bootloaderDeviceId: deviceId.optional(),
    scanStabilityWindowMs: z.number().positive().optional(),
    buttonlessTimeoutMs: z.number().positive().optional(),
    gattOperationTimeoutMs: z.number().positive().optional(),
    timeoutMs: z.number().optional(),
    mtu: z.number().optional(),
    prn: z.number().optional(),
  }),
)

/**
 * The object is strict, so a key that belongs to another method, such as `system` in a
 * `getVersion`, makes the request invalid.
 */
function request<Method extends string, Shape extends z.ZodRawShape>(method: Method, shape: Shape) {
  return z.strictObject({ type: z.literal('request'), id, method: z.literal(method), ...shape })
}

/**
 * `method` selects the one shape that is checked. A method added here also needs handling in the
 * session, whose default branch treats it as a command to a connected ring.
 */
const requestSchema = record(
  z.discriminatedUnion('method', [
    request('ping', {}),
    request('scan', {}),
    request('stopScan', {}),
    request('connect', { deviceId, hidWidth: hidDimension, hidHeight: hidDimension }),
    request('disconnect', { deviceId }),
    request('initializeGestureRecording', {
      deviceId,
      touch: z.number(),
      gesture: z.number(),
      system: z.number().optional(),
    }),
    request('syncTime', { deviceId, timestampMs: z.number() }),
    request('getBatteryStatus', { deviceId }),
    request('getVersion', { deviceId }),
    request('getHardwareVersion', { deviceId }),
    request('systemControl', { deviceId }),
    request('getBtName', { deviceId }),
    request('setBtName', { deviceId, name: z.string() }),
    request('readRssi', { deviceId }),
    request('formatFs', { deviceId }),
    request('pauseRecording', { deviceId }),
    request('updateFirmware', {
      otaScheme: z.literal('NORDIC'),
      deviceId,
      firmware: bytes,
      otaOptions: otaOptions.optional(),
    }),
  ]),
)

/** `battery` is a percentage, 101 for charging or 102 for full. `charging` is 1 for charging or 2 for full. */
const systemInfo = record(
  z.looseObject({
    firmwareVersion: z.string(),
    hardwareVersion: z.string(),
    battery: z.number(),
    charging: z.number(),
  }),
)
const batteryStatus = record(
  z.looseObject({ chargingState: z.enum(['notCharging', 'charging', 'full']), percent: z.number().optional() }),
)

const resultPayload = record(
  z.discriminatedUnion('kind', [
    z.strictObject({ kind: z.literal('void') }),
    z.strictObject({ kind: z.literal('systemControl'), info: systemInfo }),
    z.strictObject({ kind: z.literal('batteryStatus'), status: batteryStatus }),
    z.strictObject({ kind: z.literal('version'), version: z.string() }),
    z.strictObject({ kind: z.literal('btName'), name: z.string() }),
    z.strictObject({ kind: z.literal('rssi'), rssi: z.number() }),
  ]),
)

/**
 * Loose because the session spreads the SDK's whole report into it. `macAddress` and
 * `protocolVersion` may be null but not undefined, so the sender has to fill them in.
 */
const discoveredDevice = record(
  z.looseObject({
    id: deviceId,
    name: z.string(),
    rssi: z.number(),
    isRing: z.boolean(),
    isCharger: z.boolean(),
    macAddress: z.string().nullable(),
    protocolVersion: z.number().nullable(),
  }),
)

const clientState = z.enum(['idle', 'scanning', 'connecting', 'connected', 'disconnected', 'failed'])
const parsedResponse = record(z.looseObject({ kind: z.string().min(1) }))
const progress = record(z.looseObject({ percent: z.number(), phase: z.string() }))

const ringEvent = record(
  z.discriminatedUnion('event', [
    z.strictObject({ event: z.literal('stateChange'), deviceId, state: clientState }),
    z.strictObject({ event: z.literal('key'), deviceId, keyCode: z.number(), raw: bytes }),
    z.strictObject({ event: z.literal('audio'), deviceId, pcm: samples, channels: z.number() }),
    z.strictObject({
      event: z.literal('audioDiscontinuity'),
      deviceId,
      notice: record(audioDiscontinuityPayloadSchema),
    }),
    z.strictObject({ event: z.literal('response'), deviceId, parsed: parsedResponse }),
    z.strictObject({ event: z.literal('error'), deviceId, error: errorRecord }),
  ]),
)

/**
 * `result`, `error` and `progress` carry the id of the request they belong to. The other messages
 * have none and can come at any time after `ready`.
 */
const messageSchema = record(
  z.discriminatedUnion('type', [
    z.strictObject({ type: z.literal('ready') }),
    z.strictObject({ type: z.literal('result'), id, result: resultPayload }),
    z.strictObject({ type: z.literal('error'), id, error: errorRecord }),
    z.strictObject({ type: z.literal('progress'), id, progress }),
    z.strictObject({ type: z.literal('discover'), device: discoveredDevice }),
    z.strictObject({ type: z.literal('scanError'), error: errorRecord }),
    z.strictObject({
      type: z.literal('log'),
      level: z.enum(['debug', 'info', 'warn', 'error']),
      event: z.string(),
      message: z.string(),
    }),
    z.strictObject({ type: z.literal('event'), payload: ringEvent }),
  ]),
)

/**
 * Not strict, so that a malformed request still yields its id.
 */
const requestIdSchema = z.object({ id })

export type RingWorkerRequest = z.infer<typeof requestSchema>
/**
 * Narrows the union by its `method`, so `RingWorkerRequestOf<'connect'>` has the screen size. A
 * misspelt method gives the type `never` and no error here.
 */
export type RingWorkerRequestOf<Method> = Extract<RingWorkerRequest, { method: Method }>
export type RingWorkerMessage = z.infer<typeof messageSchema>
export type RingWorkerResult = z.infer<typeof resultPayload>
export type RingWorkerEvent = z.infer<typeof ringEvent>
export type RingWorkerError = z.infer<typeof errorRecord>
export type RingDiscoveredDevice = z.infer<typeof discoveredDevice>
export type RingSystemInfo = z.infer<typeof systemInfo>
export type RingBatteryStatus = z.infer<typeof batteryStatus>
export type RingClientState = z.infer<typeof clientState>
export type RingParsedResponse = z.infer<typeof parsedResponse>
export type RingOtaOptions = z.infer<typeof otaOptions>
export type RingOtaProgress = z.infer<typeof progress>

export function isRingBleWorkerRequest(value: unknown): value is RingWorkerRequest {
  return requestSchema.safeParse(value).success
}

/**
 * Meant for a value that `isRingBleWorkerRequest` has refused: with a valid id the sender can
 * still be told, and without one there is nothing to reply to.
 */
export function hasWorkerRequestId(value: unknown): value is { id: number } {
  return requestIdSchema.safeParse(value).success
}

export function isRingBleWorkerMessage(value: unknown): value is RingWorkerMessage {
  return messageSchema.safeParse(value).success
}

/**
 * The class and stack are lost on the way. A thrown string becomes the message itself, and
 * anything else that is not an `Error` gets the general text. A foreign code such as `ECONNRESET`
 * is dropped while its message stays.
 */
export function serializeWorkerError(cause: unknown): RingWorkerError {
  const code = readField(cause, 'code')
  const text = typeof cause === 'string' ? cause : 'Ring BLE worker operation failed.'
  return { message: cause instanceof Error ? cause.message : text, ...(isRingSdkErrorCode(code) && { code }) }
}

/**
 * Restores a `RingSdkError` only where a code came across, so callers can still tell failures
 * apart by code.
 */
export function deserializeWorkerError({ message, code }: RingWorkerError): Error {
  return code === undefined ? new Error(message) : new RingSdkError(code, message)
}

/** The core would drop a notice that has any further field. */
export function stripAudioDiscontinuityRaw(notice: RingAudioDiscontinuity): RingAudioDiscontinuity {
  // Copies field by field, so a new field of the notice has to be added here as well. A
  // `skippedPacketCount` of 0 is kept, and an undefined one leaves no key behind.
  const { reason, expectedSeq, observedSeq, skippedPacketCount } = notice
  return { reason, expectedSeq, observedSeq, ...(skippedPacketCount !== undefined && { skippedPacketCount }) }
}

/**
 * A device that is flagged as both ring and charger is refused.
 */
export function isConnectableRing(device: RingDiscoveredDevice): boolean {
  return device.isRing && !device.isCharger
}

export interface HidScreenPixels {
  readonly hidWidth: number
  readonly hidHeight: number
}

/**
 * Converts the logical size to physical pixels: 1536 by 864 at a factor of 1.25 gives 1920 by
 * 1080. Rounding is needed because the protocol takes whole numbers only, and 1707 at 1.5 would be
 * 2560.5.
 */
export function toHidScreenPixels(display: {
  readonly size: { readonly width: number; readonly height: number }
  readonly scaleFactor: number
}): HidScreenPixels {
  const hidWidth = Math.round(display.size.width * display.scaleFactor)
  const hidHeight = Math.round(display.size.height * display.scaleFactor)
  // Uses the same schema as the `connect` request, so a bad size fails here and not as a refused
  // request in the worker. NaN and 0 fail too.
  if (![hidWidth, hidHeight].every((pixels) => hidDimension.safeParse(pixels).success)) {
    throw new RangeError('Primary display physical pixel dimensions must each be within 1..=65535.')
  }
  return { hidWidth, hidHeight }
}

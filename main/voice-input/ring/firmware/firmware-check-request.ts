import { z } from 'zod'
import type { CallBody } from '#shared/backend-api/call'
import { checkDeviceFirmware, DEVICE_TYPE_RING, type RingFirmwarePackage } from '#shared/backend-api/devices'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { type RingHostCredentials, type RingHttp, requestRingApi } from '../account/api-request'
import { buildRingDriftPayloadAttachment } from '../telemetry/drift-attachment'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingReporter } from '../telemetry/ring-reporter'

const TRANSIENT_GATEWAY_HTTP_STATUSES = [502, 503, 504]
const errorCode = 'RING_FIRMWARE_CHECK_FAILED'

const firmwareEnvelopeCodeSchema = z.object({ code: z.number().nullish(), data: z.unknown().optional() })

export interface FirmwareCheckRequest {
  readonly credentials: RingHostCredentials
  readonly ringId: string
  readonly hardwareVersion: string
  readonly currentVersionName: string
  readonly signal: AbortSignal
}

/** Asks the backend for newer firmware. Every failure is a `RING_FIRMWARE_CHECK_FAILED`. */
export async function checkFirmwareRaw(
  options: RingHttp & { readonly reporter: RingReporter },
  { credentials, ringId, hardwareVersion, currentVersionName, signal }: FirmwareCheckRequest,
): Promise<RingFirmwarePackage> {
  const call = checkDeviceFirmware
  const body: CallBody<typeof call> = {
    deviceType: DEVICE_TYPE_RING,
    hardwareVersion,
    currentVersionName,
    channel: 'stable',
  }
  const reply = await requestRingApi(options, { credentials, call, body, signal }).catch((cause: unknown) => {
    throw new RingDomainError(errorCode, { message: 'Firmware check request failed.', cause })
  })
  const httpStatus = reply.status
  const context = { ringIdHash: hashRingDeviceId(ringId), errorCode, httpStatus, stage: 'firmware_check' }
  const fault = { kind: 'gateway_unexpected_error', context } as const

  function failForDrift(payload: unknown): never {
    const attachment = buildRingDriftPayloadAttachment({ endpoint: 'firmware_check', httpStatus, payload })
    options.reporter.reportFault({ ...fault, key: 'firmware_check_schema_drift', attachment })
    throw new RingDomainError(errorCode)
  }

  if (reply.kind === 'http_error') {
    const level = TRANSIENT_GATEWAY_HTTP_STATUSES.includes(httpStatus) ? 'warning' : 'error'
    if (httpStatus !== 401) options.reporter.reportFault({ ...fault, key: `firmware_check_http_${httpStatus}`, level })
    throw new RingDomainError(errorCode)
  }
  if (reply.kind === 'invalid_json') failForDrift({ invalidJsonByteLength: reply.invalidJsonByteLength })
  const envelope = firmwareEnvelopeCodeSchema.safeParse(reply.json).data ?? failForDrift(reply.json)
  if (envelope.code) throw new RingDomainError(errorCode)
  return call.reply.safeParse(envelope.data).data ?? failForDrift(reply.json)
}

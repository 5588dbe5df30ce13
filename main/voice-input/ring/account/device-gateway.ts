import { z } from 'zod'
import {
  bindDevice,
  DEVICE_TYPE_RING,
  getDeviceStatus,
  type RingBindingMeta,
  unbindDevice,
} from '#shared/backend-api/devices'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { buildRingDriftPayloadAttachment } from '../telemetry/drift-attachment'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingReporter } from '../telemetry/ring-reporter'
import { type RingHostCredentials, type RingHttp, requestRingApi } from './api-request'
import { isRecognisedBindData, parseBindingStatus, type RingBindingStatus } from './binding-status'

export interface RingGatewayRequest {
  readonly credentials: RingHostCredentials
  /** In its canonical form. It is the ring's serial number for the backend. */
  readonly macAddress: string
  readonly meta?: RingBindingMeta
}

/** The backend's ring bindings. A refusal gives null or false; any other failure is a `RingDomainError`. */
export interface RingDeviceGateway {
  getStatus(request: RingGatewayRequest): Promise<RingBindingStatus | null>
  bind(request: RingGatewayRequest): Promise<boolean>
  unbind(request: RingGatewayRequest): Promise<boolean>
}

const ENDPOINTS = {
  device_status: { call: getDeviceStatus, stage: 'preflight', errorCode: 'RING_BIND_STATUS_FAILED' },
  device_bind: { call: bindDevice, stage: 'bind', errorCode: 'RING_BIND_FAILED' },
  device_unbind: { call: unbindDevice, stage: 'unbind', errorCode: 'RING_UNBIND_FAILED' },
} as const

const envelopeSchema = z.object({
  code: z.number().nullish(),
  message: z.string().nullish(),
  data: z.unknown().optional(),
})

export function createRingDeviceGateway(options: RingHttp & { readonly reporter: RingReporter }): RingDeviceGateway {
  async function exchange(endpoint: keyof typeof ENDPOINTS, { credentials, macAddress, meta }: RingGatewayRequest) {
    const { call, stage, errorCode } = ENDPOINTS[endpoint]
    const device = { deviceType: DEVICE_TYPE_RING, sn: macAddress }
    const payload = call.method === 'GET' ? { query: device } : { body: { ...device, meta } }
    const reply = await requestRingApi(options, { credentials, call, ...payload }).catch((cause: unknown) => {
      throw new RingDomainError(errorCode, { message: `Device gateway ${endpoint} transport failed.`, cause })
    })
    const httpStatus = reply.status

    function report(what: string, drift?: object): void {
      options.reporter.reportFault({
        kind: 'gateway_unexpected_error',
        key: `${endpoint}_${what}`,
        context: { ringIdHash: hashRingDeviceId(macAddress), errorCode, httpStatus, stage },
        attachment: drift && buildRingDriftPayloadAttachment({ endpoint, httpStatus, ...drift }),
      })
    }

    if (reply.kind === 'http_error') {
      if (httpStatus >= 500) report(`http_${httpStatus}`)
      throw new RingDomainError(errorCode, { message: `Device request failed: status=${httpStatus}` })
    }
    if (reply.kind === 'invalid_json') {
      report('invalid_json', { invalidJsonByteLength: reply.invalidJsonByteLength })
      throw new RingDomainError(errorCode)
    }
    const reportDrift = () => report('schema_drift', { envelope: reply.json })
    const envelope = envelopeSchema.safeParse(reply.json).data
    if (envelope !== undefined) return { isAccepted: !envelope.code, data: envelope.data, reportDrift }
    reportDrift()
    throw new RingDomainError(errorCode)
  }

  return {
    async getStatus(request) {
      const { isAccepted, data, reportDrift } = await exchange('device_status', request)
      if (!isAccepted) return null
      const status = parseBindingStatus(data, request.macAddress)
      if (status !== null) return status
      reportDrift()
      throw new RingDomainError('RING_BIND_STATUS_FAILED')
    },
    async bind(request) {
      const { isAccepted, data, reportDrift } = await exchange('device_bind', request)
      if (!isAccepted || isRecognisedBindData(data, request.macAddress)) return isAccepted
      reportDrift()
      return false
    },
    unbind: async (request) => (await exchange('device_unbind', request)).isAccepted,
  }
}

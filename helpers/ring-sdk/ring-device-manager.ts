/*
 * Scans for rings and opens connections to them, with one running scan and one current connection
 * for each device id. Advertisements from the scan channel pass the customer id filter and reach
 * the caller as reports. Connections have channels of their own, so stopping a scan leaves them
 * open. Both kinds are stored before they are awaited, which lets `stopScan` and
 * `disconnectDevice` cancel one that is still starting.
 */
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import { parseRingAdvStatus } from './advertisement'
import type { RingClientOptions } from './client-options'
import { openRadioChannel, type RadioChannel } from './radio-channel'
import { RingConnection } from './ring-connection'

export interface RingDeviceReport {
  readonly id: string
  readonly name: string
  readonly rssi: number
  readonly isRing: boolean
  readonly isCharger: boolean
  readonly manufacturerData?: Uint8Array
  readonly communicationProtocolVersion?: number
}

interface CustomerIdFilter {
  readonly enabled: boolean
  readonly allowedCustomerIds: readonly number[]
}

export class RingDeviceManager {
  private readonly filter: CustomerIdFilter
  private readonly connections = new Map<string, RingConnection>()
  private scanChannel: RadioChannel | null = null

  constructor(options: { readonly experimentalCustomerIdFilter: CustomerIdFilter }) {
    this.filter = options.experimentalCustomerIdFilter
  }

  /** Resolves once the scan runs. It replaces a running scan. */
  async scan(onDevice: (device: RingDeviceReport) => void, onError: (error: unknown) => void): Promise<void> {
    await this.stopScan()
    const channel = openRadioChannel(
      { type: 'scan' },
      {
        onMessage: (message) => {
          if (message.type !== 'advertisement') return
          const { id, name, rssi, isCharger } = message
          const manufacturerData = Uint8Array.from(Buffer.from(message.manufacturerDataBase64, 'base64'))
          if (this.isAllowed(manufacturerData)) onDevice({ id, name, rssi, isRing: true, isCharger, manufacturerData })
        },
        onEnd: (reason) => {
          // A scan that was stopped or replaced ends silently. One that fails to start both calls
          // `onError` and rejects `scan`.
          if (reason.code !== 'ERR_RING_CANCELLED') onError(reason)
        },
      },
    )
    this.scanChannel = channel
    await channel.done
  }

  async stopScan(): Promise<void> {
    this.scanChannel?.close(new RingSdkError('ERR_RING_CANCELLED', 'The scan was stopped.'))
    this.scanChannel = null
  }

  async connectDevice(deviceId: string, options: RingClientOptions): Promise<RingConnection> {
    for (let attempt = 1; ; attempt++) {
      // Ends the former connection to this ring; after a timed-out attempt it is already closed
      // and this does nothing.
      this.connections.get(deviceId)?.close()
      const connection = new RingConnection(deviceId, options)
      this.connections.set(deviceId, connection)
      try {
        await connection.open()
        return connection
      } catch (error) {
        const hasTimedOut = error instanceof RingSdkError && error.code === 'ERR_RING_TIMEOUT'
        // Only timeouts are retried: with a maximum of 3, the third one is thrown. A cancellation
        // has another code, so `disconnectDevice` ends the loop instead of prompting a new
        // attempt.
        if (!hasTimedOut || attempt >= options.connectMaxAttempts) throw error
      }
    }
  }

  /** Also cancels a connect that is still waiting for the ring. */
  async disconnectDevice(deviceId: string): Promise<void> {
    this.connections.get(deviceId)?.close()
    this.connections.delete(deviceId)
  }

  private isAllowed(manufacturerData: Uint8Array): boolean {
    const customerId = parseRingAdvStatus(manufacturerData)?.customerId
    // Data too short to hold an id gives undefined, which matches no allowed id: such a device is
    // hidden while the filter is on and reported while it is off.
    return !this.filter.enabled || this.filter.allowedCustomerIds.some((allowed) => allowed === customerId)
  }
}

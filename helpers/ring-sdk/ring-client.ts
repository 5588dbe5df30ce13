import { EventEmitter } from 'node:events'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { RingClientOptions } from './client-options'
import { openRadioChannel, type RadioChannel } from './radio-channel'

export interface OtaProgress {
  readonly percent: number
  readonly phase: string
}

/** Tuning of the transfer. The simulated radio needs none of it. */
export type OtaOptions = Readonly<Record<string, unknown>>

/** Flashes firmware over a connection of its own, so the ring must not be connected through the device manager. */
export class RingClient extends EventEmitter<{ otaProgress: [progress: OtaProgress] }> {
  private readonly options: RingClientOptions
  private channel: RadioChannel | null = null

  constructor(options: RingClientOptions) {
    super()
    this.options = options
  }

  async startOta(_scheme: 'NORDIC', firmware: Uint8Array, deviceId: string, _options?: OtaOptions): Promise<void> {
    if (this.channel !== null) throw new RingSdkError('ERR_RING_STATE_CONFLICT', 'DFU already in progress.')
    this.options.logger?.({ level: 'info', event: 'dfu.start', message: `${deviceId}: ${firmware.length} bytes` })
    this.channel = openRadioChannel(
      { type: 'update', deviceId, firmwareBase64: Buffer.from(firmware).toString('base64') },
      {
        onMessage: (message) => {
          if (message.type === 'progress') this.emit('otaProgress', { percent: message.percent, phase: message.phase })
        },
      },
    )
    await this.channel.done.finally(() => this.close())
  }

  /** Makes a running update fail. */
  async close(): Promise<void> {
    this.channel?.close(new RingSdkError('ERR_RING_CANCELLED', 'DFU client closed.'))
    this.channel = null
  }
}

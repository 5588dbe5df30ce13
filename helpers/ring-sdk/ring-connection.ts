/*
 * Turns one radio channel to a ring into typed commands and events. The constructor opens the
 * channel at once, and `open` waits for it and moves the state to connected; until then commands
 * are refused. A command leaves a pending entry in `replies` under its id, and incoming messages
 * either settle such an entry or are emitted as events. When the channel closes, `end` records the
 * reason, rejects what is pending and announces the final state. An ended connection does not
 * reopen, so another attempt needs a new object.
 */
import { EventEmitter } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { z } from 'zod'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'
import type { RingClientOptions } from './client-options'
import { openRadioChannel, type RadioChannel, toRingSdkError } from './radio-channel'
import type { RadioMessage, RingCommandName } from './radio-protocol'

type ConnectionState = 'idle' | 'scanning' | 'connecting' | 'connected' | 'disconnected' | 'failed'

export interface RingConnectionEvents {
  key: [keyCode: number, raw?: Uint8Array]
  response: [parsed: { kind: string }]
  audio: [pcm: Int16Array, channels: number]
  audioDiscontinuity: [notice: RingAudioDiscontinuity]
  /**
   * Emitted when the connection ends, not when it opens, so listeners see 'disconnected' or
   * 'failed'.
   */
  stateChange: [state: ConnectionState]
  error: [error: unknown]
}

/**
 * For commands without a result: a reply that carries a value fails this schema.
 */
const nothing = z.undefined()
const systemInfoSchema = z.object({
  firmwareVersion: z.string(),
  hardwareVersion: z.string(),
  battery: z.number(),
  charging: z.number(),
})
const batteryStatusSchema = z.object({
  chargingState: z.enum(['notCharging', 'charging', 'full']),
  percent: z.number().optional(),
})

/** One connection to one ring. A command has no time limit: it ends with its reply or with the connection. */
export class RingConnection extends EventEmitter<RingConnectionEvents> {
  private readonly channel: RadioChannel
  private readonly replies = new Map<number, Deferred<unknown>>()
  private readonly deviceId: string
  private readonly options: RingClientOptions
  private state: ConnectionState = 'connecting'
  private endReason: RingSdkError | null = null
  private lastCommandId = 0
  /**
   * Null until the first audio packet, whose number sets the start of the sequence.
   */
  private expectedSeq: number | null = null

  constructor(deviceId: string, options: RingClientOptions) {
    super()
    this.deviceId = deviceId
    this.options = options
    // This throws, and no connection is constructed, when the environment names no simulator
    // socket.
    this.channel = openRadioChannel(
      { type: 'connect', deviceId },
      { onMessage: (message) => this.receive(message), onEnd: (reason) => this.end(reason) },
    )
  }

  /** Waits until the ring is connected. As on a real radio, a ring that is out of reach makes this time out. */
  async open(): Promise<void> {
    const { connectTimeoutMs, discoverDelayMs, logger } = this.options
    // Closing the channel rejects `done` with this timeout, which is how the wait in `open` ends.
    const giveUp = () => this.channel.close(new RingSdkError('ERR_RING_TIMEOUT', 'Timed out waiting for the ring.'))
    const timer = setTimeout(giveUp, connectTimeoutMs)
    await this.channel.done.finally(() => clearTimeout(timer))
    if (discoverDelayMs > 0) await delay(discoverDelayMs)
    // The channel can end during the pause, after `done` has resolved. Without this check the
    // state would go from 'failed' to 'connected' on a closed channel.
    if (this.endReason !== null) throw this.endReason
    this.state = 'connected'
    logger?.({ level: 'info', event: 'connection.open', message: this.deviceId })
  }

  close(): void {
    this.channel.close(new RingSdkError('ERR_RING_CANCELLED', 'Connection closed on request.'))
  }

  getState(): ConnectionState {
    return this.state
  }

  /** Simulated rings have one gesture mode, so the modes change nothing. */
  initializeGestureRecording(_touch: number, _gesture: number, _system?: number) {
    return this.command('initializeGestureRecording', systemInfoSchema)
  }

  syncTime(_timestampMs: number): Promise<void> {
    return this.command('syncTime', nothing)
  }

  getBatteryStatus() {
    return this.command('getBatteryStatus', batteryStatusSchema)
  }

  getVersion(): Promise<string> {
    return this.command('getVersion', z.string())
  }

  getHardwareVersion(): Promise<string> {
    return this.command('getHardwareVersion', z.string())
  }

  systemControl() {
    return this.command('systemControl', systemInfoSchema)
  }

  getBtName(): Promise<string> {
    return this.command('getBtName', z.string())
  }

  setBtName(name: string): Promise<void> {
    return this.command('setBtName', nothing, name)
  }

  readRssi(): Promise<number> {
    return this.command('readRssi', z.number())
  }

  formatFs(): Promise<void> {
    return this.command('formatFs', nothing)
  }

  pauseRecording(): Promise<void> {
    return this.command('pauseRecording', nothing)
  }

  private async command<Value>(command: RingCommandName, schema: z.ZodType<Value>, name?: string): Promise<Value> {
    // Pending commands are rejected once, in `end`. A command accepted after that would wait for
    // ever.
    if (this.state !== 'connected') throw new RingSdkError('ERR_RING_TRANSPORT', 'The ring is not connected.')
    const id = ++this.lastCommandId
    const reply = createDeferred<unknown>()
    this.replies.set(id, reply)
    this.channel.send({ type: 'command', id, command, name })
    // The entry is removed on success and on failure alike, so `replies` holds just the commands
    // still waiting. The value comes from outside the process and is checked before it gets its
    // type.
    const value = schema.safeParse(await reply.promise.finally(() => this.replies.delete(id)))
    if (!value.success) throw new RingSdkError('ERR_RING_PROTOCOL_MISMATCH', `Unreadable reply to ${command}.`)
    return value.data
  }

  private receive(message: RadioMessage): void {
    switch (message.type) {
      case 'reply':
        // A reply whose id is no longer waiting finds no entry and is dropped.
        if (message.failure) this.replies.get(message.id)?.reject(toRingSdkError(message.failure))
        else this.replies.get(message.id)?.resolve(message.value)
        break
      case 'key':
        this.emit('key', message.keyCode, Uint8Array.of(message.keyCode))
        break
      case 'audio':
        // Any gap is announced before the packet that revealed it, so a listener can act on it
        // before taking the new samples.
        this.followSequence(message.seq)
        this.emit('audio', Int16Array.from(message.pcm), message.channels)
        break
      case 'response':
        this.emit('response', message.parsed)
        break
    }
  }

  private followSequence(observedSeq: number): void {
    // The first packet is compared with itself and so reports nothing, whatever its number.
    const expectedSeq = this.expectedSeq ?? observedSeq
    this.expectedSeq = observedSeq + 1
    if (observedSeq > expectedSeq) {
      // With 5 expected and 8 received, packets 5, 6 and 7 are missing, so the count is 3 and 9 is
      // expected next.
      const skippedPacketCount = observedSeq - expectedSeq
      this.emit('audioDiscontinuity', { reason: 'bufferedGapSkip', expectedSeq, observedSeq, skippedPacketCount })
    } else if (observedSeq < expectedSeq) {
      // A lower number counts as a new start: with 9 expected and 0 received, the next packet
      // expected is 1.
      this.emit('audioDiscontinuity', { reason: 'oldSequenceRestart', expectedSeq, observedSeq })
    }
  }

  private end(reason: RingSdkError): void {
    this.endReason = reason
    // An end before `open` has finished counts as a failure, a later one as a disconnection. The
    // state changes before the rejections and the event, so their handlers already see it.
    this.state = this.state === 'connected' ? 'disconnected' : 'failed'
    this.options.logger?.({ level: 'info', event: 'connection.end', message: `${this.deviceId}: ${reason.message}` })
    // The `finally` of each command runs after this loop, as a microtask, so no entry is deleted
    // during the iteration.
    for (const reply of this.replies.values()) reply.reject(reason)
    this.emit('stateChange', this.state)
  }
}

import { createHash } from 'node:crypto'
import { z } from 'zod'
import { RING_ALLOWED_CUSTOMER_IDS } from '#shared/ring-domain/ring-limits'
import { encodeRingAdvertisement } from '../advertisement'
import { type RadioMessage, RING_COMMANDS, type RingCommandName } from '../radio-protocol'
import type { RadioPeer } from './radio-peer'

const PROTOCOL_VERSION = 2

const count = z.coerce.number().int().nonnegative()

/** What `set` can change. `help` prints the descriptions. */
export const ringSettingsSchema = z.strictObject({
  name: z.string().describe('its Bluetooth name'),
  firmware: z.string().default('1.0.0').describe('its firmware version'),
  hardware: z.string().default('R1').describe('its hardware version'),
  customer: count.max(99_999_999).default(Number(RING_ALLOWED_CUSTOMER_IDS[0])).describe('its customer id'),
  kind: z.enum(['ring', 'charger']).default('ring').describe('ring or charger'),
  mac: z.enum(['shown', 'hidden']).default('shown').describe('shown or hidden in its advertisements'),
  rename: z
    .enum(['confirm', 'drop', 'silent', 'keep', 'drop-keep', 'reject'])
    .default('confirm')
    .describe('confirm, drop (the connection), silent, keep (the old name), drop-keep or reject'),
  update: z
    .enum(['succeed', 'fail', 'stall', 'vanish'])
    .default('succeed')
    .describe('succeed, fail (halfway), stall (halfway, until set otherwise) or vanish (after flashing)'),
  'flash-ms': count.default(3000).describe('how long flashing takes'),
  ignore: z
    .enum(['none', ...RING_COMMANDS])
    .default('none')
    .describe('a request that it never answers, such as getBatteryStatus, or none'),
})

export interface SimulatedRing {
  readonly bluetoothId: string
  readonly macAddress: string
  settings: z.infer<typeof ringSettingsSchema>
  isNear: boolean
  rssi: number
  batteryPercent: number
  chargingState: 'notCharging' | 'charging' | 'full'
  /** Whoever is connected to the ring or flashes it. The ring does not advertise meanwhile. */
  holder: { readonly peer: RadioPeer; readonly purpose: 'connection' | 'update'; isSilent: boolean } | null
  restartsUntilMs: number
  /** Stops the audio that is playing. */
  speech: AbortController | null
  nextAudioSeq: number
  packetsToLose: number
  /** How often each thing has happened, for tests to look at. */
  readonly counts: Partial<Record<RingCommandName | 'connect' | 'update' | 'interruptedUpdate', number>>
}

/** The addresses follow from the label, so the application recognises a ring after the simulator has restarted. */
export function createSimulatedRing(label: string, name: string): SimulatedRing {
  const hex = createHash('sha256').update(label).digest('hex')
  return {
    bluetoothId: hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, '$1-$2-$3-$4-$5'),
    macAddress: hex
      .slice(-12)
      .replace(/..(?!$)/g, '$&:')
      .toUpperCase(),
    settings: ringSettingsSchema.parse({ name }),
    isNear: true,
    rssi: -55,
    batteryPercent: 80,
    chargingState: 'notCharging',
    holder: null,
    restartsUntilMs: 0,
    speech: null,
    nextAudioSeq: 0,
    packetsToLose: 0,
    counts: {},
  }
}

export function countEvent(ring: SimulatedRing, event: keyof SimulatedRing['counts']): void {
  ring.counts[event] = (ring.counts[event] ?? 0) + 1
}

export function isAdvertising(ring: SimulatedRing): boolean {
  return ring.isNear && ring.holder === null && performance.now() >= ring.restartsUntilMs
}

export function buildAdvertisement({ bluetoothId, macAddress, rssi, settings }: SimulatedRing): RadioMessage {
  const status = { protocolVersion: PROTOCOL_VERSION, customerId: settings.customer }
  const data = encodeRingAdvertisement(status, settings.mac === 'shown' ? macAddress : null)
  return {
    type: 'advertisement',
    id: bluetoothId,
    name: settings.name,
    rssi,
    isCharger: settings.kind === 'charger',
    manufacturerDataBase64: data.toString('base64'),
  }
}

/** Gives the ring to the peer until that ends. */
export function holdRing(ring: SimulatedRing, peer: RadioPeer, purpose: 'connection' | 'update'): void {
  ring.holder = { peer, purpose, isSilent: false }
  peer.signal.addEventListener('abort', () => {
    ring.holder = null
    ring.speech?.abort()
  })
}

export function dropConnection({ holder }: SimulatedRing): void {
  const message = holder?.purpose === 'update' ? 'DFU connection interrupted.' : 'Connection closed by the ring.'
  holder?.peer.fail({ code: 'ERR_RING_TRANSPORT', message })
}

export function sendFromRing({ holder }: SimulatedRing, message: RadioMessage): void {
  if (holder?.purpose === 'connection' && !holder.isSilent) holder.peer.send(message)
}

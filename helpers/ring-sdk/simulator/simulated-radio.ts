import { assertNever } from '#shared/state/assert-never'
import { RADIO_FAILURES, type RadioRequest } from '../radio-protocol'
import { flashFirmware } from './flash-firmware'
import type { RadioPeer } from './radio-peer'
import { answerCommand } from './ring-replies'
import { buildAdvertisement, countEvent, holdRing, isAdvertising, type SimulatedRing } from './simulated-ring'

const ADVERTISING_INTERVAL_MS = 100
const UPDATE_SEARCH_MS = 5000

type RadioState = 'on' | keyof typeof RADIO_FAILURES

export interface SimulatedRadio {
  /** By label. */
  readonly rings: Map<string, SimulatedRing>
  getState(): RadioState
  /** Any state but "on" ends every scan, connection and update. */
  setState(state: RadioState): void
  handle(peer: RadioPeer, request: RadioRequest): void
}

export function createSimulatedRadio(): SimulatedRadio {
  const rings = new Map<string, SimulatedRing>()
  const peers = new Set<RadioPeer>()
  let state: RadioState = 'on'

  const listAdvertising = () => [...rings.values()].filter(isAdvertising)

  function scan(peer: RadioPeer): void {
    peer.send({ type: 'done' })
    repeat(peer, () => {
      for (const ring of listAdvertising()) peer.send(buildAdvertisement(ring))
    })
  }

  /** Waits until the ring advertises, for as long as the peer does. */
  function reach(peer: RadioPeer, deviceId: string, onReached: (ring: SimulatedRing) => void): void {
    const stop = repeat(peer, () => {
      const ring = listAdvertising().find(({ bluetoothId }) => bluetoothId === deviceId)
      if (ring === undefined) return
      stop()
      onReached(ring)
    })
  }

  function connect(peer: RadioPeer, deviceId: string): void {
    reach(peer, deviceId, (ring) => {
      holdRing(ring, peer, 'connection')
      countEvent(ring, 'connect')
      peer.send({ type: 'done' })
    })
  }

  function update(peer: RadioPeer, deviceId: string, firmware: Uint8Array): void {
    const giveUp = () => peer.fail({ code: 'ERR_RING_TIMEOUT', message: 'DFU target not found.' })
    const timer = setTimeout(giveUp, UPDATE_SEARCH_MS)
    reach(peer, deviceId, (ring) => {
      clearTimeout(timer)
      void flashFirmware(ring, peer, firmware)
    })
  }

  function handle(peer: RadioPeer, request: RadioRequest): void {
    if (peer.signal.aborted) return
    if (!peers.has(peer)) peer.signal.addEventListener('abort', () => peers.delete(peer))
    peers.add(peer)
    if (state !== 'on') {
      peer.fail(RADIO_FAILURES[state])
      return
    }
    switch (request.type) {
      case 'scan':
        scan(peer)
        break
      case 'connect':
        connect(peer, request.deviceId)
        break
      case 'update':
        update(peer, request.deviceId, Buffer.from(request.firmwareBase64, 'base64'))
        break
      case 'command':
        for (const ring of rings.values()) if (ring.holder?.peer === peer) answerCommand(ring, request)
        break
      default:
        assertNever(request)
    }
  }

  return {
    rings,
    getState: () => state,
    setState(next) {
      state = next
      if (next !== 'on') for (const peer of [...peers]) peer.fail(RADIO_FAILURES[next])
    },
    handle,
  }
}

function repeat(peer: RadioPeer, run: () => void): () => void {
  const timer = setInterval(run, ADVERTISING_INTERVAL_MS)
  const stop = () => clearInterval(timer)
  peer.signal.addEventListener('abort', stop)
  return stop
}

import { setTimeout as delay } from 'node:timers/promises'
import { strFromU8, unzipSync } from 'fflate'
import { z } from 'zod'
import type { RadioPeer } from './radio-peer'
import { countEvent, holdRing, type SimulatedRing } from './simulated-ring'

const PREPARING_PHASES = ['zip-parse', 'connect', 'enter-bootloader', 'scan-bootloader', 'init-packet']
const PERCENT_PER_STEP = 5
const RESTART_MS = 500
const STALL_POLL_MS = 50

const manifestSchema = z.object({ version: z.string().min(1) })

/** A package is a zip file whose `manifest.json` names its `version`. Returns null for anything else. */
function readPackageVersion(firmware: Uint8Array): string | null {
  try {
    const { 'manifest.json': manifest } = unzipSync(firmware, { filter: ({ name }) => name === 'manifest.json' })
    return manifest === undefined ? null : manifestSchema.parse(JSON.parse(strFromU8(manifest))).version
  } catch {
    return null
  }
}

/** A ring whose update is interrupted keeps its old firmware. */
export async function flashFirmware(ring: SimulatedRing, peer: RadioPeer, firmware: Uint8Array): Promise<void> {
  const version = readPackageVersion(firmware)
  if (version === null) return peer.fail({ code: 'ERR_RING_DATA_INTEGRITY', message: 'DFU zip is invalid.' })

  const { update: behaviour, 'flash-ms': flashMs } = ring.settings
  let isComplete = false
  holdRing(ring, peer, 'update')
  peer.signal.addEventListener('abort', () => countEvent(ring, isComplete ? 'update' : 'interruptedUpdate'))

  for (const phase of PREPARING_PHASES) peer.send({ type: 'progress', percent: 0, phase })
  for (let percent = PERCENT_PER_STEP; percent <= 100; percent += PERCENT_PER_STEP) {
    await delay((flashMs * PERCENT_PER_STEP) / 100)
    if (peer.signal.aborted) return
    peer.send({ type: 'progress', percent, phase: 'firmware' })
    if (percent < 50) continue
    while (ring.settings.update === 'stall' && !peer.signal.aborted) await delay(STALL_POLL_MS)
    if (peer.signal.aborted) return
    if (behaviour === 'fail') return peer.fail({ code: 'ERR_RING_DEVICE_FAILURE', message: 'DFU operation failed.' })
  }

  isComplete = true
  ring.settings.firmware = version
  ring.restartsUntilMs = performance.now() + RESTART_MS
  if (behaviour === 'vanish') ring.isNear = false
  peer.send({ type: 'progress', percent: 100, phase: 'complete' })
  peer.send({ type: 'done' })
}

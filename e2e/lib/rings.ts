import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { expect } from 'vitest'
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingFleetSnapshot, RingScanCandidate, RingView } from '#shared/ring-domain/ring-snapshot'
import { exitOf, PROJECT_ROOT } from './application'
import { retry } from './retry'
import { spawnTied } from './spawn-tied'
import { test as base, type LaunchedApp, type LaunchOptions } from './test'

/** A scan lasts several seconds by design. */
export const RING_TIMEOUT_MS = 30_000

export interface SimulatedRingState {
  readonly bluetoothId: string
  readonly macAddress: string
  readonly heldFor: 'connection' | 'update' | null
  readonly isSpeaking: boolean
  readonly settings: { readonly name: string; readonly firmware: string }
  readonly counts: Readonly<Record<string, number>>
}

interface SimulatedRings {
  readonly socketPath: string
  /** Runs commands of the simulator, such as "add one", in turn. It returns the output of the last. */
  run(...lines: string[]): Promise<string>
  show(label: string): Promise<SimulatedRingState>
}

interface RingLaunchOptions extends LaunchOptions {
  /** The labels of rings that the account has paired before. It saves the seconds that a scan takes. */
  readonly remembered?: readonly string[]
}

interface Fixtures {
  rings: SimulatedRings
  /** Like `launch`, with the voice keyboard on and the simulated rings within reach. */
  launchWithRings(options?: RingLaunchOptions): Promise<LaunchedApp>
}

async function runCommand(socketPath: string, line: string): Promise<string> {
  const lines: string[] = []
  for await (const output of createInterface({ input: connect(socketPath).end(`${line}\n`) })) lines.push(output)
  if (lines.at(-1) !== 'ok') throw new Error(`${line}: ${lines.at(-1)}`)
  return lines.slice(0, -1).join('\n')
}

/** Writes the layout without users, which whoever is signed in adopts. */
function rememberRings(userData: string, known: readonly SimulatedRingState[]): Promise<void> {
  const rings = known.map(({ macAddress, bluetoothId, settings: { name } }) => ({
    ringId: macAddress,
    bluetoothId,
    name,
  }))
  const document = { version: 2, rings, primaryRingId: rings[0]?.ringId }
  return writeFile(path.join(userData, 'voice-input-ring-device.json'), JSON.stringify(document))
}

export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads a fixture's dependencies from this pattern
  rings: async ({}, use) => {
    const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-rings-'))
    const socketPath = path.join(folder, 'radio.sock')
    const simulator = spawnTied(process.execPath, ['out/tools/ring-simulator.js', socketPath], {
      cwd: PROJECT_ROOT,
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    await once(simulator.stdout, 'data')
    await use({
      socketPath,
      async run(...lines) {
        let output = ''
        for (const line of lines) output = await runCommand(socketPath, line)
        return output
      },
      show: async (label) => JSON.parse(await runCommand(socketPath, `show ${label}`)),
    })
    simulator.kill()
    await exitOf(simulator)
    await rm(folder, { recursive: true, force: true })
  },

  launchWithRings: ({ launch, backend, rings }, use) =>
    use(async ({ remembered = [], ...options } = {}) => {
      const known = await Promise.all(remembered.map(rings.show))
      const env = { TESSALOOM_RING_SOCKET: rings.socketPath, NODE_EXTRA_CA_CERTS: backend.certificate, ...options.env }
      async function prepare(userData: string): Promise<void> {
        if (known.length > 0) await rememberRings(userData, known)
        await options.prepare?.(userData)
      }
      return launch({ voice: 'on', ...options, env, prepare })
    }),
})

export function sendRingCommand({ page }: LaunchedApp, command: RingCommand): Promise<RingCommandResult> {
  return page.evaluate((sent) => window.__TESSALOOM__.voiceInput.executeRingCommand(sent), command)
}

export async function readFleet({ page }: LaunchedApp): Promise<RingFleetSnapshot> {
  const reply = await page.evaluate(() => window.__TESSALOOM__.voiceInput.getRingSnapshot())
  if (!reply.success) throw new Error(reply.error.message)
  return reply.data
}

/** Waits until the rings are as described, in their order. */
export function ringsBecome(app: LaunchedApp, ...expected: Partial<RingView>[]): Promise<void> {
  return expect.poll(async () => (await readFleet(app)).rings, { timeout: RING_TIMEOUT_MS }).toMatchObject(expected)
}

/** Scans until this ring is offered. Commands are refused until the voice keyboard has started. */
export async function findCandidate(app: LaunchedApp, ring: SimulatedRingState): Promise<RingScanCandidate> {
  return retry(async () => {
    const result = await sendRingCommand(app, { type: 'start_scan' })
    const flow = result.ok ? result.snapshot.pairingFlow : null
    const candidates = flow?.stage === 'selecting' ? flow.candidates : []
    const found = candidates.find(({ bluetoothId }) => bluetoothId === ring.bluetoothId)
    if (found === undefined) throw new Error(`The scan did not find the ring: ${JSON.stringify(result)}`)
    return found
  }, RING_TIMEOUT_MS)
}

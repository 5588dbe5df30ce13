import { z } from 'zod'
import { channelKinds, platformChannels } from '#shared/ipc/channels'
import type { RequestContract } from '#shared/ipc/contract'
import { bareRequestContracts, requestContracts } from '#shared/ipc/contracts'
import type { Random } from './random'
import type { Report } from './report'
import { ensureSignedIn, type Surroundings, startSession } from './surroundings'

const CALLS_PER_CHANNEL = 40
const ANSWER_MS = 10_000

const contracts: Readonly<Record<string, RequestContract>> = { ...requestContracts, ...bareRequestContracts }

/** Groups whose name differs on the bridge. */
const BRIDGE_NAMES: Readonly<Record<string, string>> = { backendEnv: 'backendCell' }

/** These end or restart the application when they get what they ask for. */
const ENDING_CHANNELS: readonly string[] = [
  platformChannels.backendEnv.switch,
  platformChannels.recordingCapture.relaunch,
  platformChannels.updater.install,
]

const TEXTS = [
  '',
  ' ',
  'x'.repeat(100_000),
  '../../../etc/passwd',
  '\0',
  '\ud800',
  '%00%2e%2e%2f',
  '__proto__',
  'file:///etc/passwd',
  'local-0a1b2c3d-0000-4000-8000-000000000001',
]
const NUMBERS = [0, -1, 0.5, 1e308, Number.NaN, Number.POSITIVE_INFINITY, Number.MAX_SAFE_INTEGER]
const OTHERS = [undefined, null, true, [], {}, [[[]]], { kind: {} }, new Date(0), 10n, Array(1000).fill(null)]

type JsonSchema = z.core.JSONSchema.JSONSchema

/** A value of the right shape with absurd contents. */
function imitate(schema: JsonSchema, random: Random): unknown {
  const from = (part: unknown) => imitate(part as JsonSchema, random)
  const options = schema.anyOf ?? schema.oneOf ?? schema.enum?.map((value) => ({ const: value }))
  if (schema.const !== undefined) return schema.const
  if (options !== undefined) return from(random.pick(options as readonly unknown[]))
  if (schema.prefixItems !== undefined) return schema.prefixItems.map(from)
  switch (schema.type) {
    case 'object':
      return Object.fromEntries(Object.entries(schema.properties ?? {}).map(([name, part]) => [name, from(part)]))
    case 'array':
      return schema.items === undefined ? [] : [from(schema.items)]
    case 'string':
      return random.pick(TEXTS)
    case 'number':
    case 'integer':
      return random.pick(NUMBERS)
    case 'boolean':
      return random.pick([true, false])
    default:
      return random.pick([...TEXTS, ...NUMBERS, ...OTHERS])
  }
}

function inventArguments(channel: string, { args }: RequestContract, random: Random): unknown[] {
  const anything = () => random.pick([...TEXTS, ...NUMBERS, ...OTHERS])
  const isShapeless = ENDING_CHANNELS.includes(channel) || random.between(0, 2) === 0
  if (isShapeless) return Array.from({ length: random.between(1, 5) }, anything)
  const shape = z.toJSONSchema(args, { io: 'input', unrepresentable: 'any' })
  const values = imitate(shape, random) as unknown[]
  return values.length === 0 ? [anything()] : values
}

/** Sends rubbish to every request that the bridge offers. Each must answer, and refuse with a code. */
export async function checkRubbish(options: {
  readonly random: Random
  readonly surroundings: Surroundings
  readonly report: Report
}): Promise<void> {
  const { random, surroundings, report } = options
  const session = await startSession(surroundings)
  await ensureSignedIn(session)
  const { application, page } = session

  async function send(group: string, operation: string, args: unknown[]): Promise<unknown> {
    const call = { group: BRIDGE_NAMES[group] ?? group, operation, args, patienceMs: ANSWER_MS }
    return page.evaluate(async ({ group, operation, args, patienceMs }) => {
      const bridge = window.__TESSALOOM__ as unknown as Record<string, Record<string, (...args: unknown[]) => unknown>>
      const method = bridge[group]?.[operation]
      if (method === undefined) return 'absent'
      const silence = new Promise((resolve) => setTimeout(resolve, patienceMs, 'silence'))
      return Promise.race([Promise.resolve(method(...args)).catch((error) => `threw ${error}`), silence])
    }, call)
  }

  let channelCount = 0
  for (const [group, kinds] of Object.entries(channelKinds)) {
    for (const operation of Object.keys(kinds)) {
      const channel = `platform:${group}:${operation}`
      const contract = contracts[channel]
      if (contract === undefined) continue
      for (let call = 0; call < CALLS_PER_CHANNEL; call += 1) {
        const args = inventArguments(channel, contract, random)
        if (process.env.TRACE)
          console.log(channel, JSON.stringify(args, (_, v) => (typeof v === 'bigint' ? String(v) : v)).slice(0, 200))
        const reply = await send(group, operation, args)
        if (reply === 'absent') {
          console.log('absent', channel)
          break
        }
        if (call === 0) channelCount += 1
        const shown = () =>
          `${channel} ${JSON.stringify(args, (_, v) => (typeof v === 'bigint' ? String(v) : v)).slice(0, 200)}: ${JSON.stringify(reply)?.slice(0, 200)}`
        const { success, ok, error, code = error?.code } = Object(reply)
        const isRefused = (success === false || ok === false) && typeof code === 'string' && code !== ''
        if (!isRefused && !contract.args.safeParse(args).success) {
          report.fail('rubbish without a code', shown())
          break
        }
        if (typeof reply === 'string') {
          report.fail('rubbish without an answer', shown())
          break
        }
      }
    }
  }
  console.log(`Rubbish sent to ${channelCount} channels`)
  for (const fault of application.faults()) report.fail('fault caused by rubbish', fault)
  await application.quit()
  await application.dispose({ keepFolder: true })
}

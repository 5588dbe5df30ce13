import type { Page } from 'playwright-core'
import { z } from 'zod'
import { platformChannels } from '#shared/ipc/channels'
import { bareRequestContracts, requestContracts } from '#shared/ipc/contracts'
import { searchLogs } from './logs'
import type { Random } from './random'
import type { Endurance } from './rounds'
import { ensureSignedIn } from './surroundings'

const CALLS_PER_CHANNEL = 40
const ANSWER_MS = 10_000

const contracts = { ...requestContracts, ...bareRequestContracts }

/** The bridge chooses the arguments of these by itself. */
const CLOSED_CHANNELS: readonly string[] = [
  platformChannels.diagnostics.collect,
  platformChannels.recordingVaultPorts.confirmPortGrant,
]

/** These end the session or the application, so they only get what breaks their contract. */
const ENDING_CHANNELS: readonly string[] = [
  platformChannels.auth.set,
  platformChannels.auth.clear,
  platformChannels.backendEnv.switch,
  platformChannels.recordingCapture.relaunch,
  platformChannels.updater.install,
]

const TEXTS = ['', ' ', 'x'.repeat(100_000), '../../../etc/passwd', '\0', '\ud800', '%00%2e', '__proto__']
const NUMBERS = [0, -1, 0.5, 1e308, Number.NaN, Number.POSITIVE_INFINITY, Number.MAX_SAFE_INTEGER]
const OTHERS = [undefined, null, true, [], {}, [[[]]], { kind: {} }, new Date(0), 10n, Array(1000).fill(null)]
const ANYTHING = [...TEXTS, ...NUMBERS, ...OTHERS]

type JsonSchema = z.core.JSONSchema.JSONSchema

/** Returns a value of the right shape with absurd contents. */
function imitate(schema: JsonSchema, random: Random): unknown {
  const from = (part: unknown) => imitate(part as JsonSchema, random)
  const options = schema.anyOf ?? schema.oneOf ?? schema.enum?.map((value) => ({ const: value }))
  if (schema.const !== undefined) return schema.const
  if (options !== undefined) return from(random.pick<unknown>(options))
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
      return random.pick<unknown>(ANYTHING)
  }
}

function inventArguments(args: z.ZodType, random: Random): unknown[] {
  if (random.pick([true, false])) return Array.from({ length: random.between(1, 5) }, () => random.pick(ANYTHING))
  return imitate(z.toJSONSchema(args, { io: 'input', unrepresentable: 'any' }), random) as unknown[]
}

/** Calls a method of the bridge. Returns its reply, or a text when there is none. */
function callBridge(page: Page, name: string, args: unknown[]): Promise<unknown> {
  return page.evaluate(
    async ({ path, args, patienceMs }) => {
      const method = path.reduce<unknown>((part, key) => Object(part)[key], window.__TESSALOOM__)
      if (typeof method !== 'function') return 'is not on the bridge'
      const call = async () => method(...args)
      const silence = new Promise((resolve) => setTimeout(resolve, patienceMs, 'does not answer'))
      return Promise.race([call().catch((error) => `threw ${error}`), silence])
    },
    { path: name.split('.'), args, patienceMs: ANSWER_MS },
  )
}

/** Some replies describe a failure inside their data. */
function codeOf(reply: unknown): unknown {
  const { error, code, data } = Object(reply)
  return error?.code ?? code ?? data?.code
}

const show = (value: unknown) =>
  JSON.stringify(value, (_, part) => (typeof part === 'bigint' ? `${part}n` : part))?.slice(0, 200)

/** Sends rubbish to every request that the bridge offers. What breaks the contract must be refused with a code. */
export async function endureRubbish({ random, surroundings, report }: Endurance): Promise<void> {
  const session = await surroundings.start()
  await ensureSignedIn(session)
  for (const [channel, { args: schema }] of Object.entries(contracts)) {
    if (CLOSED_CHANNELS.includes(channel)) continue
    // The bridge has one group under another name.
    const name = channel.replace('platform:', '').replace('backendEnv', 'backendCell').replace(':', '.')
    for (let call = 0; call < CALLS_PER_CHANNEL; call += 1) {
      const args = inventArguments(schema, random)
      const isValid = schema.safeParse(args).success
      if (isValid && ENDING_CHANNELS.includes(channel)) continue
      const reply = await callBridge(session.page, name, args)
      // A valid request may wait for the user.
      if (isValid && reply === 'does not answer') break
      if (typeof reply === 'string' || !(isValid || codeOf(reply))) report.fail(`${name} ${show(args)}: ${show(reply)}`)
    }
  }
  for (const fault of session.application.faults()) report.fail(`rubbish caused: ${fault}`)
  await searchLogs({ session, surroundings, report })
  await session.application.quit()
  await session.application.dispose({ keepFolder: true })
}

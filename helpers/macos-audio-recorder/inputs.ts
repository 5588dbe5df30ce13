import { execFile, spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { promisify } from 'node:util'
import { z } from 'zod'

const run = promisify(execFile)

const sourcesSchema = z.array(
  z.object({ name: z.string(), description: z.string(), monitor_source: z.string().optional() }),
)

export interface AudioInput {
  /** The sound server's name for it. */
  readonly name: string
  /** The name shown to the user. */
  readonly label: string
}

/** Lists the microphones, without monitors of the machine's own output. */
export async function listInputs(): Promise<AudioInput[]> {
  const { stdout } = await run('pactl', ['--format=json', 'list', 'sources'])
  return sourcesSchema
    .parse(JSON.parse(stdout))
    .filter((source) => !source.monitor_source)
    .map(({ name, description }) => ({ name, label: description }))
}

/** Returns the sound server's name for the input with this label; undefined selects the default input. */
export async function findInput(label: string): Promise<string | undefined> {
  const inputs = await listInputs()
  return inputs.find((input) => input.label === label || input.name === label)?.name
}

/** Calls back whenever the default input or output changes, as when a device is plugged in. Returns what ends that. */
export function followDefaultDevices(onChange: () => void): () => void {
  const env = { ...process.env, LC_ALL: 'C' }
  const events = spawn('pactl', ['subscribe'], { env, stdio: ['ignore', 'pipe', 'ignore'] })
  events.on('error', () => {})
  createInterface({ input: events.stdout }).on('line', (line) => {
    if (line.includes(' on server ')) onChange()
  })
  return () => events.kill()
}

/** Calls back when no microphone is left. The sound server then records what the computer plays. */
export function followMicrophones(onLost: () => void): () => void {
  const count = () =>
    listInputs().then(
      ({ length }) => length,
      () => null,
    )
  // A headset may offer its microphone only once somebody records.
  const countAtStart = count()
  return followDefaultDevices(async () => {
    if ((await count()) === 0 && (await countAtStart)) onLost()
  })
}

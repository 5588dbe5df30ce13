import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { z } from 'zod'

const run = promisify(execFile)

const sourcesSchema = z.array(
  z.object({ name: z.string(), description: z.string(), monitor_source: z.string().optional() }),
)

export interface AudioInput {
  /** What the sound server calls it. */
  readonly name: string
  /** What a person calls it. */
  readonly label: string
}

/** The microphones; what the machine itself plays is none. */
export async function listInputs(): Promise<AudioInput[]> {
  const { stdout } = await run('pactl', ['--format=json', 'list', 'sources'])
  return sourcesSchema
    .parse(JSON.parse(stdout))
    .filter((source) => !source.monitor_source)
    .map(({ name, description }) => ({ name, label: description }))
}

/** The sound server's name for an input that was chosen by its label; undefined leaves the choice to the server. */
export async function findInput(label: string): Promise<string | undefined> {
  const inputs = await listInputs()
  return inputs.find((input) => input.label === label || input.name === label)?.name
}

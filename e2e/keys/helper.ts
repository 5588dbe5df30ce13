import path from 'node:path'
import { createInterface } from 'node:readline'
import type { Desktop } from '../lib/desktop'

/** Relative to the project root, where tests and benchmarks run. */
const HELPERS = path.resolve('out/resources/bin')

export interface HelperLine {
  readonly type: string
  readonly id?: string
  readonly ts?: number
  readonly [field: string]: unknown
}

export interface Helper {
  readonly lines: readonly HelperLine[]
  write(command: object): void
  /** The first matching line from the given index on, which may already have arrived. */
  heard(fits: (line: HelperLine) => boolean, from?: number): Promise<HelperLine>
  /** Closes its input, as the application does on quit, and returns its exit code. */
  end(): Promise<number | null>
  /** Its exit code, once it ends by itself. */
  readonly exited: Promise<number | null>
}

/** Starts a built helper program and speaks with it as the application does. */
export function startHelper(
  desktop: Desktop,
  name: string,
  args: readonly string[],
  env: NodeJS.ProcessEnv = {},
): Helper {
  const child = desktop.start(path.join(HELPERS, name), args, { stdio: 'pipe', env })
  const { stdin, stdout } = child
  if (!stdin || !stdout) throw new Error('The helper was started without pipes')
  const lines: HelperLine[] = []
  const exited = new Promise<number | null>((resolve) => child.once('close', resolve))
  const waiting = new Set<() => void>()
  createInterface({ input: stdout }).on('line', (line) => {
    const event: HelperLine = JSON.parse(line)
    lines.push(event)
    // The application goes on as soon as the clipboard has been saved.
    if (event.type === 'snapshot-ready') write({ type: 'commit', id: event.id })
    for (const look of waiting) look()
  })
  const write = (command: object) => stdin.write(`${JSON.stringify(command)}\n`)

  return {
    lines,
    write,
    heard: (fits, from = 0) =>
      new Promise((resolve) => {
        function look(): void {
          const found = lines.slice(from).find(fits)
          if (!found) return
          waiting.delete(look)
          resolve(found)
        }
        waiting.add(look)
        look()
      }),
    end() {
      stdin.end()
      return exited
    },
    exited,
  }
}

const ANSWERS = { capture: 'capture', deliver: 'delivery', copy: 'copy' }

/** The text helper, with requests that wait until the clipboard is restored. */
export async function startTextHelper(desktop: Desktop, env?: NodeJS.ProcessEnv) {
  const helper = startHelper(desktop, 'macos-keystroke', ['transaction'], env)
  let requests = 0
  helper.write({ type: 'configure', compatibleSelectionRead: true })

  async function request(type: 'capture' | 'deliver' | 'copy', fields: object): Promise<HelperLine> {
    requests += 1
    const id = `request-${requests}`
    const begin = helper.lines.length
    helper.write({ type, id, ...fields })
    const answer = await helper.heard((line) => line.id === id && line.type === ANSWERS[type], begin)
    await helper.heard((line) => line.type === 'idle', begin)
    return answer
  }
  return {
    ...helper,
    capture: async (intent: 'auto' | 'explicit_assistant' = 'auto', activationTimestamp?: string, take?: string) =>
      (await request('capture', { intent, activationTimestamp, take })).result as Record<string, string>,
    deliver: (text: string, target?: string, take?: string, isLate?: boolean) =>
      request('deliver', { text, target, take, isLate }),
    copy: (text: string) => request('copy', { text }),
  }
}

import { createInterface } from 'node:readline'
import type { z } from 'zod'

/** Tells the application something: one JSON object on a line of its own. */
export function sendEvent<Event extends { readonly type: string }>(event: Event): void {
  process.stdout.write(`${JSON.stringify(event)}\n`)
}

/**
 * Hands each command of the application to `handle`. Lines that are no known command are passed over, as a helper may be
 * older than the application. `onEnd` runs once the application has closed the line, also by its own end.
 */
export function readCommands<Command>(
  schema: z.ZodType<Command>,
  handle: (command: Command) => void,
  onEnd: () => void,
): void {
  // The application may go away while an event is on its way; the end of the input then tells so.
  process.stdout.on('error', () => {})
  createInterface({ input: process.stdin })
    .on('line', (line) => {
      const command = schema.safeParse(parseJson(line))
      if (command.success) handle(command.data)
    })
    .on('close', onEnd)
}

function parseJson(line: string): unknown {
  try {
    return JSON.parse(line)
  } catch {
    return undefined
  }
}

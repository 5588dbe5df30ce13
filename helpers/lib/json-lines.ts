import { createInterface } from 'node:readline'
import type { z } from 'zod'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

/** Sends an event to the application as one line of JSON. */
export function sendEvent<Event extends { readonly type: string }>(event: Event): void {
  process.stdout.write(`${JSON.stringify(event)}\n`)
}

/**
 * Passes each command to `handle`. Unknown commands are ignored, as a helper may be older than the application. `onEnd`
 * runs when the application closes the input or exits.
 */
export function readCommands<Command>(
  schema: z.ZodType<Command>,
  handle: (command: Command) => void,
  onEnd: () => void,
): void {
  // The application may exit while an event is being written; the end of the input reports that.
  process.stdout.on('error', () => {})
  createInterface({ input: process.stdin })
    .on('line', (line) => {
      const command = parseJsonAs(schema, line)
      if (command !== null) handle(command)
    })
    .on('close', onEnd)
}

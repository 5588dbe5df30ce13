// Replays a file of voice session events, one JSON object per line, and prints the reducer's result for each.
import { readFileSync } from 'node:fs'
import { z } from 'zod'
import type { VoiceInputEffect } from '#shared/voice-input-domain/session-effects'
import { type VoiceInputEvent, voiceInputEventSchema } from '#shared/voice-input-domain/session-events'
import { replayVoiceInputEvents, type VoiceInputReplayStep } from '#shared/voice-input-domain/session-replay'

function readEvent(line: string): VoiceInputEvent {
  const event = voiceInputEventSchema.safeParse(JSON.parse(line))
  if (!event.success) throw new Error(z.prettifyError(event.error))
  return event.data
}

function readEvents(file: string): VoiceInputEvent[] {
  const lines = readFileSync(file, 'utf8').split('\n')
  return lines.flatMap((line, index) => {
    if (line.trim() === '') return []
    try {
      return readEvent(line)
    } catch (error) {
      throw new Error(`${file}:${index + 1}: ${error instanceof Error ? error.message : error}`)
    }
  })
}

function describeEffect({ type, ...payload }: VoiceInputEffect): string {
  return Object.keys(payload).length === 0 ? type : `${type} ${JSON.stringify(payload)}`
}

function printStep({ event, state, effects, history, snapshot }: VoiceInputReplayStep, index: number): void {
  const lines = [
    `${index + 1}. ${event.type} -> ${state.session.kind}`,
    ...effects.map((effect) => `   effect    ${describeEffect(effect)}`),
    ...history.map((action) => `   history   ${JSON.stringify(action)}`),
    `   snapshot  ${JSON.stringify(snapshot)}`,
  ]
  process.stdout.write(`${lines.join('\n')}\n`)
}

const [file] = process.argv.slice(2)
if (file === undefined) {
  process.stderr.write(
    'Which file? It holds one event a line, as those in packages/shared/voice-input-domain/scenarios.\n',
  )
  process.exitCode = 2
} else {
  try {
    ;[...replayVoiceInputEvents(readEvents(file))].forEach(printStep)
  } catch (error) {
    process.stderr.write(`${error instanceof Error ? error.message : error}\n`)
    process.exitCode = 1
  }
}

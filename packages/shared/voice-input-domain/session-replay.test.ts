import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { VoiceInputEffect } from './session-effects'
import { voiceInputEventSchema } from './session-events'
import { replayVoiceInputEvents, type VoiceInputReplayStep } from './session-replay'

const folder = new URL('./scenarios/', import.meta.url)

/** A line of a scenario: an event, and under "then" as much of the outcome as the scenario is about. */
function readScenario(file: string): Record<string, unknown>[] {
  const lines = readFileSync(new URL(file, folder), 'utf8').trim().split('\n')
  return lines.map((line) => JSON.parse(line))
}

const isAnswerTimer = (effect: VoiceInputEffect) =>
  effect.type === 'schedule_timer' && effect.timerId === 'overdue-answer'

/** The timer that every wait for the backend has is left out. */
function describeStep({ state, effects, history }: VoiceInputReplayStep) {
  const told = effects.filter((effect) => !isAnswerTimer(effect))
  const brief = told.map((effect) => (Object.keys(effect).length === 1 ? effect.type : effect))
  return { session: state.session.kind, effects: brief, history }
}

test.each(readdirSync(folder))('%s', (file) => {
  const lines = readScenario(file)
  const events = lines.map((line) => voiceInputEventSchema.parse(line))
  const steps = [...replayVoiceInputEvents(events)].map(describeStep)
  for (const [index, { type, then }] of lines.entries()) {
    if (then) expect(steps[index], `${index + 1}. ${type}`).toMatchObject(then)
  }
})

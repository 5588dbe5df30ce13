import { randomUUID } from 'node:crypto'
import { streamCompose } from '#shared/backend-api/compose'
import type { CallRoutes } from '../http/call-routes'
import { HttpRefusal } from '../http/refusals'
import { composeAnswer } from './compose-answer'

const MAX_SELECTED_UNITS = 10_000

export function addComposeCalls(routes: CallRoutes): void {
  routes.stream(streamCompose, ({ account, body: { instruction, selectedText = '' } }, open) => {
    if (selectedText.length > MAX_SELECTED_UNITS) {
      const detail = [{ loc: ['selected_text'], type: 'string_too_long' }]
      throw new HttpRefusal(400, 'The selected text is too long', { detail })
    }
    const events = open()
    const answer = composeAnswer(instruction, selectedText, Object.values(account.data.notes))
    const run_id = randomUUID()
    if (answer === null) {
      events.send('done', { result_type: instruction.trim() === '' ? 'no_instruction' : 'unsupported', run_id })
    } else {
      const { tool, reply, apply } = answer
      if (tool !== undefined) events.send('status', { tool })
      for (const text of reply.match(/\S+\s*/g) ?? []) events.send('delta', { text })
      events.send('done', { result_type: 'answer', reply, apply, run_id })
    }
    events.end()
  })
}

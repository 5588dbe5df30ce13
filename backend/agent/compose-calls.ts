import { randomUUID } from 'node:crypto'
import { streamCompose } from '#shared/backend-api/compose'
import type { CallRoutes } from '../http/call-routes'
import { HttpRefusal } from '../http/refusals'
import { composeAnswer } from './compose-answer'

const MAX_SELECTED_UNITS = 10_000

export function addComposeCalls(routes: CallRoutes): void {
  routes.stream(streamCompose, ({ body: { instruction, selectedText = '' } }, open) => {
    if (selectedText.length > MAX_SELECTED_UNITS) {
      const detail = [{ loc: ['selected_text'], type: 'string_too_long' }]
      throw new HttpRefusal(400, 'The selected text is too long', { detail })
    }
    const events = open()
    const reply = composeAnswer(instruction, selectedText)
    const run_id = randomUUID()
    if (reply === null) {
      events.send('done', { result_type: instruction.trim() === '' ? 'no_instruction' : 'unsupported', run_id })
    } else {
      events.send('delta', { text: reply })
      events.send('done', { result_type: 'answer', reply, apply: 'paste', run_id })
    }
    events.end()
  })
}

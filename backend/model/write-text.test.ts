import { expect, test } from 'vitest'
import { readReply } from './write-text'

test.each([
  [
    'Sure! Here it is:\n<tessaloom-reply>\nAgenda:\n\n"At nine."\n</tessaloom-reply>\nAnything else?',
    'Agenda:\n\n"At nine."',
  ],
  ['<tessaloom-reply>Agenda:\n\nAt nine.', 'Agenda:\n\nAt nine.'],
  ['At nine.</tessaloom-reply>', 'At nine.'],
  ['Agenda:\n\n```\nnine\n```', 'Agenda:\n\n```\nnine\n```'],
  ['First <tessaloom-reply>, then the text.\n</think>\n\n<tessaloom-reply>At nine.</tessaloom-reply>', 'At nine.'],
  ['Hm, nine.\n</think>\n\nAt nine.', 'At nine.'],
  ['<tessaloom-reply>Write </think> behind it.</tessaloom-reply>', 'Write </think> behind it.'],
])('reads the reply in %j', (answer, reply) => {
  expect(readReply(answer)).toBe(reply)
})

import { expect, test } from 'vitest'
import type { LanguageModel } from './language-model'
import type { ModelPiece } from './stream-completion'
import { readReply, writeText } from './write-text'

test.each([
  [
    'Sure! Here it is:\n<tessaloom-reply>\nAgenda:\n\n"At nine."\n</tessaloom-reply>\nAnything else?',
    'Agenda:\n\n"At nine."',
  ],
  ['<tessaloom-reply>Agenda:\n\nAt nine.', 'Agenda:\n\nAt nine.'],
  ['At nine.</tessaloom-reply>', 'At nine.'],
  ['Agenda:\n\n```\nnine\n```', 'Agenda:\n\n```\nnine\n```'],
  ['<tessaloom-reply>Write </think> behind it.</tessaloom-reply>', 'Write </think> behind it.'],
])('reads the reply in %j', (answer, reply) => {
  expect(readReply(answer)).toBe(reply)
})

test('forgets what has turned out to be thinking, which may speak of the marks', async () => {
  async function* write(): AsyncGenerator<ModelPiece> {
    yield { kind: 'text', text: 'First <tessaloom-reply>, then the text.' }
    yield { kind: 'restart' }
    yield { kind: 'text', text: '<tessaloom-reply>At nine.' }
  }
  const { signal } = new AbortController()
  const request = { instructions: '', text: '', signal, maxLength: 100 }
  expect(await writeText({ write } as Partial<LanguageModel> as LanguageModel, request)).toBe('At nine.')
})

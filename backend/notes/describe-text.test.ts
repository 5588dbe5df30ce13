import { expect, test } from 'vitest'
import type { LanguageModel } from '../model/language-model'
import { writeSummary, writeTitle } from './describe-text'

const SENTENCE = '水車は引き潮のときに回る。'

const { signal } = new AbortController()

const modelThat = (answer: (text: string) => string) =>
  ({
    async *write(compose: Parameters<LanguageModel['write']>[0]) {
      yield { kind: 'text', text: answer(compose(10_000).at(-1)?.content ?? '') }
    },
  }) as unknown as LanguageModel

const summarise = (answer: (text: string) => string) => writeSummary(modelThat(answer), SENTENCE.repeat(1000), signal)

test('sums up the summaries of a long text, and gives up on a model that only repeats it', async () => {
  expect(await summarise((text) => `${text.length > 1000 ? 'Much' : 'Little'} was said.`)).toBe('Little was said.')
  await expect(summarise((text) => text)).rejects.toMatchObject({ problem: 'unusable' })
})

test.each([
  ['**The tide mill**', 'The tide mill'],
  ['"The tide mill"', 'The tide mill'],
  ['## **The tide mill**', 'The tide mill'],
  ['# The “ebb”', 'The “ebb”'],
  ['What “ebb” means to Acme Inc.', 'What “ebb” means to Acme Inc.'],
  ['“Ebb” and “flow”', '“Ebb” and “flow”'],
  ['2 * 3 * 4', '2 * 3 * 4'],
])('a title has no marks around it, and keeps those within: %s', async (written, title) => {
  const model = modelThat(() => written)
  expect(await writeTitle(model, SENTENCE, signal)).toBe(title)
})

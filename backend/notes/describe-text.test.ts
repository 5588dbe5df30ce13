import { expect, test } from 'vitest'
import type { LanguageModel } from '../model/language-model'
import { writeSummary } from './describe-text'

const SENTENCE = '水車は引き潮のときに回る。'

/** Sums a long text up with a model that answers so. */
function summarise(answer: (text: string) => string) {
  const model = {
    async *write(compose: Parameters<LanguageModel['write']>[0]) {
      yield { kind: 'text', text: answer(compose(10_000).at(-1)?.content ?? '') }
    },
  } as unknown as LanguageModel
  return writeSummary(model, SENTENCE.repeat(1000), new AbortController().signal)
}

test('sums up the summaries of a long text, and gives up on a model that only repeats it', async () => {
  expect(await summarise((text) => `${text.length > 1000 ? 'Much' : 'Little'} was said.`)).toBe('Little was said.')
  await expect(summarise((text) => text)).rejects.toMatchObject({ problem: 'unusable' })
})

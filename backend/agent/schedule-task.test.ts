import { expect, test } from 'vitest'
import { createLanguageModel } from '../model/language-model'
import { answerTextsFor } from './answer-texts'
import { scheduleTask } from './schedule-task'

test.each([
  ['en', 'Remind me tomorrow at 6 to start dinner', answerTextsFor('en').taskNotPlanned],
  ['en', 'Remind me about the yearly check tomorrow at 3', answerTextsFor('en').taskNotPlanned],
  ['de', 'Erinnere mich morgen um 18 Uhr ans Essen', answerTextsFor('de').taskNeedsEnglish],
  ['en', 'Remind me every 10 minutes to stretch', answerTextsFor('en').taskTooOften],
  ['de', 'Erinnere mich jedes Jahr am 2. Januar an Ruths Geburtstag', answerTextsFor('de').taskTooRare],
])('asks back where no language model is found: %s, %s', async (language, request, answer) => {
  const context = { model: createLanguageModel(null), question: { language }, signal: new AbortController().signal }
  let text = ''
  for await (const { event, data } of scheduleTask(context as Parameters<typeof scheduleTask>[0], request)) {
    if (event === 'delta') text += data.text
  }
  expect(text).toBe(answer)
})

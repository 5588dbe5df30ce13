import { expect, onTestFinished, test } from 'vitest'
import { createLanguageModel } from '../model/language-model'
import { startModelServer } from '../model/model-server.fixture'
import { asksForTask } from './asks-for-task'

const { signal } = new AbortController()

test.each([
  'Remind me tomorrow at 8 to call the lock keeper',
  'Can you remind me every Monday at 9 to plan the week?',
  'Tomorrow at 9 remind me to leave',
  'Mon-Fri at 7:30 remind me to leave',
  'Remind me in twenty minutes to leave',
  'Remind me: call Anna tomorrow at 9',
  'Remind me friday 9am call Anna',
  'Tonight at eight please remind me to leave',
  'At 8 in the evening on the 6th of January remind me to leave',
  'On Thursday at 4 pm could you remind me to leave?',
  'I would be glad if you could remind me tomorrow at 9 to leave',
  'Set a reminder to leave tomorrow at 9',
  'Don’t let me forget to leave tomorrow at 9',
  'Kannst du mich jeden Abend um 8 daran erinnern, die Tabletten zu nehmen?',
  'Peux-tu me rappeler demain à 9 h d’appeler Paul ?',
  'Recuérdame cada noche que cierre la puerta',
  'Me lembre todos os dias às 8 de tomar o remédio',
  '每週一早上九點提醒我開會',
])('asks for a reminder: %s', async (text) => expect(await asksForTask(text, null, signal)).toBe(true))

test.each([
  'The bakery opens every day at 7',
  'Tom waters the plants every evening.',
  'These songs remind me every day of last summer',
  'Remind me who has to come',
  'Remind me again: what did we say on Sunday?',
  'Erinnere mich, was wir am Montag beschlossen haben',
  'Rappelle-moi ce que nous avons décidé lundi',
  'I am free every Saturday.',
  'She works at the lock every Monday.',
  'Every Monday we meet at the lock',
  'Make the most of every day',
  'What do I do every Monday?',
  'Stop reminding me every day at 9',
  'Correct this: We meets every Monday',
  'Translate “Remind me tomorrow at 9” into German',
  'Die Bäckerei öffnet jeden Tag um 7',
  'Jeden Morgen kommen die Kinder zu spät',
  'Ich erinnere mich jeden Sommer an das Meer',
  'Jeden Morgen regnet es, warum?',
  'Meine Kollegen müssen jeden Montag Berichte schreiben',
  'La boulangerie ouvre tous les jours à 7 h',
  'Chaque fois que je dors',
  'Chaque samedi, mon père prépare le dîner',
  'La panadería abre todos los días a las 7',
  'Cada lunes mi jefe escribe un informe',
  'Cada persona que conozco',
  'A padaria abre todos os dias às 7',
  'Toda segunda-feira estou livre',
  'Essa música me lembra todo dia do verão',
  '面包店每天早上七点开门',
  '我妈妈每天提醒我喝水',
  '每周六我休息',
  '麵包店每天早上七點開門',
  '我們每週一開會',
  'パン屋は毎日7時に開きます',
  '毎朝何時に起きる？',
  'Don’t remind me tomorrow at 9',
  '不要再提醒我喝水',
  'We meet every Monday at 9',
  'Jeden Samstag habe ich frei.',
  'Chaque samedi, je suis libre',
  'Cada sábado tengo libre',
  'Ice the cakes every morning',
  'Tell me about the bakery that opens every day',
])('tells or asks something else: %s', async (text) => expect(await asksForTask(text, null, signal)).toBe(false))

test('the language model says whether anything else should be done regularly, and is not asked about what is plain', async () => {
  const answers = ['Yes.', 'No', 'I would love to help!', { status: 500 }] as const
  const server = await startModelServer(() => answers[server.questions.length - 1] ?? 'No')
  onTestFinished(server.close)
  const model = createLanguageModel({ url: server.url, model: 'small' })
  const ask = (text: string) => asksForTask(text, model, signal)
  expect(await ask('Sum up my notes every evening')).toBe(true)
  expect(await ask('The bakery opens every day at 7')).toBe(false)
  expect(await ask('Jeden Morgen regnet es')).toBe(false)
  await expect(ask('Sum up my notes every evening')).rejects.toThrow()
  const asked = server.questions.length
  expect(await ask('What is a sluice?')).toBe(false)
  expect(await ask('Write a reminder to the team: we meet on Monday at 7')).toBe(false)
  expect(await ask(`What is said here? ${'The tide comes in. '.repeat(60)} It does so every day.`)).toBe(false)
  expect(await ask('Remind me tomorrow at 9 to call')).toBe(true)
  expect(await ask('Stop reminding me every day at 9')).toBe(false)
  expect(server.questions).toHaveLength(asked)
})

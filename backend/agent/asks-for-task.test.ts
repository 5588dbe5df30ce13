import { expect, onTestFinished, test, vi } from 'vitest'
import { createLanguageModel } from '../model/language-model'
import { startModelServer } from '../model/model-server.fixture'
import { asksForTask, soundsLikeTask } from './asks-for-task'

test.each([
  'Remind me tomorrow at 8 to call the lock keeper',
  'Can you remind me every Monday at 9 to plan the week?',
  'Tomorrow at 9 remind me to leave',
  'Send me a list of my open todos every Friday at 5 pm',
  'Every morning at 7, tell me what is planned',
  'Every Monday I would like a summary of my notes',
  'I am away on Monday. Sum up my notes every evening',
  'Every Monday I work at home, so list my calls',
  'Write a line about my notes every day at 23:34',
  'Jeden Morgen meine Notizen zusammenfassen',
  'Jeden Morgen möchte ich eine Zusammenfassung',
  'Schick mir jeden Freitag eine Liste der offenen Aufgaben',
  'Kannst du mich jeden Abend um 8 daran erinnern, die Tabletten zu nehmen?',
  'Fasse montags meine Notizen zusammen',
  'Chaque lundi, résume mes notes',
  'Tous les lundis, j’ai besoin d’un résumé',
  'Envoie-moi chaque soir la liste de mes tâches',
  'Peux-tu me rappeler demain à 9 h d’appeler Paul ?',
  'Todos los días a las 9, resume mis notas',
  'Recuérdame cada noche que cierre la puerta',
  'Dime cada mañana qué tengo pendiente',
  'Toda sexta, resuma minhas notas',
  'Toda sexta preciso de um resumo',
  'Me lembre todos os dias às 8 de tomar o remédio',
  '每天早上总结我的笔记',
  '每天早上我的笔记都总结一下',
  '每天告诉我天气',
  '每週一早上九點提醒我開會',
  '請每天晚上整理我的筆記',
  '毎朝メモをまとめて',
  '毎週月曜日に予定を教えてください',
  'On Mondays at 8, send me the agenda',
  'Muéstrame cada noche lo que anoté',
])('asks for a task: %s', (text) => expect(soundsLikeTask(text)).toBe(true))

test.each([
  'The bakery opens every day at 7',
  'Tom waters the plants every evening.',
  'These songs remind me every day of last summer',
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
])('tells or asks something else: %s', (text) => expect(soundsLikeTask(text)).toBe(false))

const UNUSUAL = 'My notes on one page would be lovely every Monday'
const ORDINARY = 'Sum up my notes every evening'

test.each([
  { answer: 'Yes.', unusual: true, ordinary: true },
  { answer: 'No', unusual: false, ordinary: false },
  { answer: 'I would love to help!', unusual: false, ordinary: true },
  { answer: { status: 500 }, unusual: false, ordinary: true },
  { answer: { deltas: [{ content: 'Y' }], end: 'never' }, unusual: false, ordinary: true },
] as const)('a model decides, and the wording where it gives no answer: $answer', async (row) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = await startModelServer(() => row.answer)
  onTestFinished(server.close)
  const model = createLanguageModel({ url: server.url, model: 'small' })
  const { signal } = new AbortController()
  const limitMs = typeof row.answer === 'object' && 'end' in row.answer ? 500 : undefined
  expect(await asksForTask(UNUSUAL, model, signal, limitMs)).toBe(row.unusual)
  expect(await asksForTask(ORDINARY, model, signal, limitMs)).toBe(row.ordinary)
  const asked = server.questions.length
  // Nobody should wait for a model where nothing is to be decided.
  expect(await asksForTask('What is a sluice?', model, signal)).toBe(false)
  expect(await asksForTask('Remind me tomorrow at 9 to call', model, signal)).toBe(true)
  expect(server.questions).toHaveLength(asked)
})

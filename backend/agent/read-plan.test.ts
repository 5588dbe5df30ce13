import { expect, test } from 'vitest'
import { APP_LOCALES } from '#shared/identity/app-locale'
import { answerTextsFor } from './answer-texts'
import { asksForTask } from './asks-for-task'
import { nextRunAfter } from './next-run'
import { planTask } from './plan-task'
import { readPlan } from './read-plan'

// A Wednesday, 14:00 in Berlin.
const NOW = Date.parse('2025-05-14T12:00:00Z')

const MONDAYS = 'Erinnere mich jeden Montag um 9 daran, die Woche zu planen.'

test.each([
  { plan: 'date: 2025-05-19\ntime: 09:00\nrepeat: MO\ntask: die Woche planen', nextRunAt: '2025-05-19T07:00:00.000Z' },
  {
    plan: '**Date:** 2025-05-19\n**Time:** 9:00\n**Repeat:** MO\n**Task:** planen',
    nextRunAt: '2025-05-19T07:00:00.000Z',
  },
  { plan: 'date: 2025-05-20\ntime: 09:00\nrepeat: TU\ntask: die Woche planen', nextRunAt: null },
  { plan: 'date: 2025-05-19\ntime: 09:00\nrepeat: monthly\ntask: die Woche planen', nextRunAt: null },
  { plan: 'date: 2025-05-12\ntime: 09:00\nrepeat: never\ntask: die Woche planen', nextRunAt: null },
  { plan: 'date: 2025-05-19\ntime: nine\nrepeat: MO\ntask: die Woche planen', nextRunAt: null },
  { plan: 'date: 2025-05-19\ntime: 09:00\nrepeat: every 2 weeks\ntask: planen', nextRunAt: '2025-05-19T07:00:00.000Z' },
  { plan: 'I would love to help you plan the week!', nextRunAt: null },
])('of a model’s plans takes only one that fits: $plan', ({ plan, nextRunAt }) => {
  const read = readPlan(plan, MONDAYS, 'Europe/Berlin', NOW)
  expect(read && nextRunAfter(read.rule, NOW)).toBe(nextRunAt)
})

test.each([
  'Remind me every Monday to Friday at 9 to read',
  'Remind me from Monday through Friday at 9 to read',
  'Every Monday-Friday at 9, remind me to read',
  'Remind me at 9 from Monday to Friday to read',
  'Erinnere mich von Montag bis Freitag um 9 ans Lesen',
  'Rappelle-moi du lundi au vendredi à 9 h de lire',
  'Me lembre de segunda a sexta às 9 de ler',
  '月曜日から金曜日の9時に読書をリマインドして',
  '周一到周五九点提醒我读书',
  '星期一至五9点提醒我读书',
])('plans the days between, too: %s', (question) => {
  const plan = 'date: 2025-05-15\ntime: 09:00\nrepeat: MO,TU,WE,TH,FR\ntask: read'
  const read = planTask(question, 'Europe/Berlin', NOW) ?? readPlan(plan, question, 'Europe/Berlin', NOW)
  expect(read).toMatchObject({ title: 'Read', rule: expect.stringContaining('BYDAY=MO,TU,WE,TH,FR') })
})

test.each([
  'Remind me every day at 8 and 20 to drink',
  'Remind me every morning and evening to drink',
  'Erinnere mich täglich um 8 Uhr und 20 Uhr ans Trinken',
  'Rappelle-moi chaque jour à 8 h et à 20 h de boire',
  '毎日朝と晩に水を飲むようリマインドして',
  'Recuérdame todos los días a las 8 y a las 20 beber agua',
  '每天8点和20点提醒我喝水',
  'Erinnere mich dreimal täglich ans Trinken',
  'Erinnere mich alle zwei Tage um 8 ans Trinken',
  'Erinnere mich jeden Tag außer Freitag um 8 ans Trinken',
  'Erinnere mich alle vier Stunden ans Trinken',
  '4時間ごとに水を飲むようリマインドして',
  'Rappelle-moi un jour sur deux de boire',
  'Erinnere mich täglich bis 18 Uhr ans Trinken',
  'Remind me daily for a week to drink',
  'Remind me at 5 pm to eat and at 6 pm to drink',
  'Remind me tomorrow at 9 to eat, and again on Friday',
  'Remind me in 20 minutes to eat and in an hour to drink',
  'Erinnere mich in 20 Minuten ans Essen und in einer Stunde ans Trinken',
  'Erinnere mich um 17 Uhr ans Essen und um 18 Uhr ans Trinken',
  'Rappelle-moi à 17 h de manger et à 18 h d’appeler Paul',
  '明天9点提醒我吃饭，10点提醒我喝水',
])('does not plan only a part of what is asked for: %s', (question) => {
  const plan = 'date: 2025-05-15\ntime: 08:00\nrepeat: daily\ntask: drink'
  expect(planTask(question, 'Europe/Berlin', NOW) ?? readPlan(plan, question, 'Europe/Berlin', NOW)).toBeNull()
  const once = 'Erinnere mich täglich um 8 Uhr ans Trinken, und dass um 9 und 10 Gäste kommen'
  expect(readPlan(plan, once, 'Europe/Berlin', NOW)).not.toBeNull()
})

test.each([
  ['契約書を送る', '契約書を送る'],
  ['“Övelgönne” lesen', '“Övelgönne” lesen'],
  ['** Über Müller reden.', 'Über Müller reden'],
])('keeps the whole name of a task that a model has planned: %s', (task, title) => {
  const plan = `date: 2025-05-19\ntime: 09:00\nrepeat: MO\ntask:${task}`
  expect(readPlan(plan, MONDAYS, 'Europe/Berlin', NOW)?.title).toBe(title)
})

test.each([
  'Erinnere mich morgen an den Tee',
  'Kannst du mich morgen an den Tee erinnern?',
  'Peux-tu me rappeler demain le thé ?',
  '¿Puedes recordarme mañana el té?',
  'Pode me lembrar amanhã do chá?',
  '明日お茶のリマインダーを設定して',
])('reminds, and does not ask a model, when this was the request: %s', (question) => {
  const plan = 'date: 2025-05-15\ntime: 08:00\nrepeat: never\ntask: tea'
  expect(readPlan(plan, question, 'Europe/Berlin', NOW)?.isReminder).toBe(true)
})

test.each([
  'Erinnere mich heute an den Tee',
  'Erinnere mich morgen um 10 an den Tee',
  'Rappelle-moi demain à 14 h le thé',
  'Recuérdame hoy a las 9 el té',
  '今天9点提醒我喝茶',
])('plans no other day or hour than was asked for: %s', (question) => {
  const plan = 'date: 2025-05-15\ntime: 09:00\nrepeat: never\ntask: tea'
  expect(readPlan(plan, question, 'Europe/Berlin', NOW)).toBeNull()
})

test.each([
  'Erinnere mich morgen um 9 daran, Frau Sonntag anzurufen',
  'Erinnere mich morgen um 9 ans Montagsmeeting',
  'Erinnere mich morgen um 9 Uhr an die jährliche Prüfung am Freitag',
  '明天9点提醒我带每年的报告',
  'Recuérdame mañana a las 9 la segunda reunión',
  'Remind me tomorrow at a quarter to nine about the Monday meeting',
])('takes no name and no number for a weekday: %s', (question) => {
  const plan = 'date: 2025-05-15\ntime: 09:00\nrepeat: never\ntask: call'
  expect(readPlan(plan, question, 'Europe/Berlin', NOW)).not.toBeNull()
})

test.each([
  ['Erinnere mich in 20 Minuten an den Tee', '2025-05-14T12:20:00.000Z'],
  ['Erinnere mich in 20 Minuten an die Karten für morgen', '2025-05-14T12:20:00.000Z'],
  ['Rappelle-moi dans une heure de partir', '2025-05-14T13:00:00.000Z'],
  ['Recuérdame en 2 horas que salga', '2025-05-14T14:00:00.000Z'],
  ['20分钟后提醒我喝茶', '2025-05-14T12:20:00.000Z'],
  ['Erinnere mich in 1 Stunde und 10 Minuten an den Tee', '2025-05-14T13:10:00.000Z'],
  ['1小时30分钟后提醒我喝茶', '2025-05-14T13:30:00.000Z'],
  ['2時間後にリマインドして', '2025-05-14T14:00:00.000Z'],
  ['２０分後にリマインドして', '2025-05-14T12:20:00.000Z'],
  ['1時間半後にリマインドして', '2025-05-14T13:30:00.000Z'],
  ['Erinnere mich in einer halben Stunde an den Tee', '2025-05-14T12:30:00.000Z'],
  ['Rappelle-moi dans une demi-heure de partir', '2025-05-14T12:30:00.000Z'],
  ['Recuérdame en media hora que salga', '2025-05-14T12:30:00.000Z'],
  ['半小时后提醒我喝茶', '2025-05-14T12:30:00.000Z'],
])('adds minutes and hours itself, whatever a model makes of them: %s', (question, nextRunAt) => {
  const { title, rule = '' } =
    readPlan('date: 2025-05-15\nrepeat: never\ntask: tea', question, 'Europe/Berlin', NOW) ?? {}
  expect([title, nextRunAfter(rule, NOW)]).toEqual(['Tea', nextRunAt])
})

test.each([
  'Erinnere mich morgen um 8 daran, dass der Zug in 10 Minuten fährt',
  'Erinnere mich am Donnerstag daran, dass der Zug in 10 Minuten fährt',
  'Rappelle-moi à 8 h que le train part dans 10 minutes',
  '明天8点提醒我10分钟后出发',
  // Only a model reads these.
  '一个半小时后提醒我喝茶',
  '一个小时30分钟后提醒我喝茶',
  'Rappelle-moi dans une heure et quart de partir',
])('takes the time that was named, not a delay in what it is about: %s', (question) => {
  const { rule = '' } =
    readPlan('date: 2025-05-15\ntime: 08:00\nrepeat: never\ntask: go', question, 'Europe/Berlin', NOW) ?? {}
  expect(nextRunAfter(rule, NOW)).toBe('2025-05-15T06:00:00.000Z')
})

test.each(APP_LOCALES)('what is answered to an unclear request names one that works: %s', async (locale) => {
  const { taskNotPlanned, taskNeedsEnglish = taskNotPlanned } = answerTextsFor(locale)
  const [own = '', english = ''] = [taskNotPlanned, taskNeedsEnglish].map(
    (text) => /[“„«「]\s*(.+?)\s*[”“»」]/.exec(text)?.[1],
  )
  expect(planTask(english, 'Europe/Berlin', NOW)).toMatchObject({ title: 'Call Anna' })
  expect(await asksForTask(own, null, new AbortController().signal)).toBe(true)
  const plan = 'date: 2025-05-15\ntime: 15:00\nrepeat: never\ntask: Anna'
  expect(readPlan(plan, own, 'Europe/Berlin', NOW)).not.toBeNull()
})

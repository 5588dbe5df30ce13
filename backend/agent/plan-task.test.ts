import { expect, test } from 'vitest'
import { APP_LOCALES } from '#shared/identity/app-locale'
import { answerTextsFor } from './answer-texts'
import { describeRule } from './describe-rule'
import { nextRunAfter } from './next-run'
import { planTask, readPlan, taskOf } from './plan-task'

// A Wednesday, 14:00 in Berlin.
const NOW = Date.parse('2025-05-14T12:00:00Z')

test.each([
  ['Remind me every Monday and Thursday at 7:30 to water', 'FREQ=WEEKLY;BYDAY=MO,TH', '2025-05-15T05:30:00.000Z'],
  ['Remind me every day at 9 to plan the week', 'FREQ=DAILY', '2025-05-15T07:00:00.000Z'],
  ['Remind me every hour to stand up', 'FREQ=HOURLY', '2025-05-14T13:00:00.000Z'],
  ['Remind me every month at 6 pm to pay the rent', 'FREQ=MONTHLY;BYMONTHDAY=1', '2025-06-01T16:00:00.000Z'],
  ['Remind me tomorrow at 8 to call the lock keeper', undefined, '2025-05-15T06:00:00.000Z'],
  ['Remind me on Friday at 3pm to call the lock keeper', undefined, '2025-05-16T13:00:00.000Z'],
  ['Remind me on Wednesday at 9 to call the lock keeper', undefined, '2025-05-21T07:00:00.000Z'],
  ['Remind me next Monday at 9 to call the lock keeper', undefined, '2025-05-19T07:00:00.000Z'],
  ['Remind me at 15:00 to call the lock keeper', undefined, '2025-05-14T13:00:00.000Z'],
  ['Remind me at 8 am to call the lock keeper', undefined, '2025-05-15T06:00:00.000Z'],
  ['Remind me in 20 minutes to call the lock keeper', undefined, '2025-05-14T12:20:00.000Z'],
  ['Remind me in half an hour about the 9 am train', undefined, '2025-05-14T12:30:00.000Z'],
  ['Remind me in an hour and a half to call the lock keeper', undefined, '2025-05-14T13:30:00.000Z'],
  ['Remind me to send the weekly report on Friday at 10', undefined, '2025-05-16T08:00:00.000Z'],
  ['Remind me in 11 hours to call the lock keeper', undefined, '2025-05-14T23:00:00.000Z'],
  ['Remind me tomorrow at 8 to leave in 10 minutes', undefined, '2025-05-15T06:00:00.000Z'],
  ['Remind me in 20 minutes to book a table for tomorrow', undefined, '2025-05-14T12:20:00.000Z'],
  ['Remind me tonight at 8 to pack for Friday', undefined, '2025-05-14T18:00:00.000Z'],
  ['Remind me tomorrow at about 5 pm to leave', undefined, '2025-05-15T15:00:00.000Z'],
  ['Remind me tomorrow at 9 to cancel the weekly call', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me tonight at 8 to call the lock keeper', undefined, '2025-05-14T18:00:00.000Z'],
  ['Remind me every Friday in the afternoon to water', 'FREQ=WEEKLY;BYDAY=FR', '2025-05-16T13:00:00.000Z'],
  ['Remind me tomorrow afternoon at 3.30 to leave', undefined, '2025-05-15T13:30:00.000Z'],
  ['Remind me tomorrow at 9 to book the night train', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me every evening at 7 to water', 'FREQ=DAILY', '2025-05-14T17:00:00.000Z'],
  ['Remind me every morning at 5 to water', 'FREQ=DAILY', '2025-05-15T03:00:00.000Z'],
  ['Remind me every weekday at 9:05 to read the mail', 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR', '2025-05-15T07:05:00.000Z'],
  ['Remind me every four hours to water', 'FREQ=HOURLY;INTERVAL=4', '2025-05-14T16:00:00.000Z'],
  ['Remind me every other day at 8 to water', 'FREQ=DAILY;INTERVAL=2', '2025-05-15T06:00:00.000Z'],
  ['Remind me every second Tuesday at 9 to water', 'FREQ=WEEKLY;INTERVAL=2;BYDAY=TU', '2025-05-20T07:00:00.000Z'],
  ['Remind me on Fri at 3 pm to water', undefined, '2025-05-16T13:00:00.000Z'],
  ['Remind me at half past three to water', undefined, '2025-05-14T13:30:00.000Z'],
  ['Remind me in twenty minutes to water', undefined, '2025-05-14T12:20:00.000Z'],
  ['Remind me tomorrow at seven to water', undefined, '2025-05-15T05:00:00.000Z'],
  ['Remind me at 4 p.m. to call Mrs Sunday', undefined, '2025-05-14T14:00:00.000Z'],
  ['Remind me to water at a quarter to eight tonight, please', undefined, '2025-05-14T17:45:00.000Z'],
  ['We sing on Friday. Remind me on Thursday at 9 that the bus leaves at 6', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me next Wednesday at 20:00 to water', undefined, '2025-05-21T18:00:00.000Z'],
  ['Summarize my notes every morning', 'FREQ=DAILY', '2025-05-15T06:00:00.000Z'],
  ['Summarize my notes every Monday and Friday at 9', 'FREQ=WEEKLY;BYDAY=MO,FR', '2025-05-16T07:00:00.000Z'],
])('%s', (question, repeat, nextRunAt) => {
  const { rule = '' } = planTask(question, 'Europe/Berlin', NOW) ?? {}
  expect([/RRULE:(.*)/.exec(rule)?.[1], nextRunAfter(rule, NOW)]).toEqual([repeat, nextRunAt])
})

test('tomorrow is the next day also where it begins long before the day of UTC', () => {
  const { rule = '' } = planTask('Remind me tomorrow at 8 to call the lock keeper', 'Pacific/Auckland', NOW) ?? {}
  // There it is just Thursday.
  expect(nextRunAfter(rule, NOW)).toBe('2025-05-15T20:00:00.000Z')
})

test.each([
  'Remind me in 2 weeks to call the lock keeper',
  'Remind me on June 3 to call the lock keeper',
  'Remind me next year to call the lock keeper',
  'Remind me on June 3 at 9 to call the lock keeper',
  'Remind me every 2 weeks at 9 to water',
  'Remind me every 30 minutes to water',
  'Remind me today at 9 to water',
  'Remind me at 8 to water',
  'Remind me tomorrow at 5 to leave for the airport',
  'Remind me every Monday at half past six to open the hall',
  'Remind me tonight at 12 to water',
  'Remind me tomorrow at midnight to water',
  'Remind me an hour before the talk at 3 pm to print',
  'Remind me every day until Friday at 9 to water',
  'Remind me to water Monday to Friday at 9',
  'Remind me on Wednesday at 20:00 to water',
  'Remind me to lock the piano after the concert on Friday',
  'Remind me to ask who sings on Friday',
  'Remind me to light the candles at dusk tomorrow',
  'Remind me to tell Ben the bus leaves at 6 pm',
  'Remind me to tell Ben that the bus leaves in 10 minutes',
  'Remind me after the talk to leave in 10 minutes',
  'Remind me that the shop closes at 6 pm',
  'Remind me the shop closes at 6 pm',
  'If it rains, remind me at 6 pm to close the windows',
  'Remind me at 6 pm to tune the piano in two days',
  'Remind me to tune the piano on the sixth at 6 pm',
  'Remind me to tune the piano on Epiphany at 6 pm',
  'Remind me to call Anna tomorrow and Ben on Friday',
  'Remind me to call Anna tomorrow at 9. No, at 10.',
  'Remind me every day at 8 to take the pills for ten days',
  'Remind me every Monday at 9 to water, starting in June',
  'Erinnere mich jeden Montag um 9 daran, die Woche zu planen.',
  'Erinnere mich daran, nicht zu spät zu kommen, morgen um 9',
  'Jeden Morgen meine Notizen zusammenfassen',
  'Chaque lundi, résume mes notes',
  'Todos los días a las 9, resume mis notas',
  'Toda sexta, resuma minhas notas',
  '每天早上总结我的笔记',
  '毎朝メモをまとめて',
])('does not guess when it should be: %s', (question) => {
  expect(planTask(question, 'Europe/Berlin', NOW)).toBeNull()
})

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

test('leaves days alone that a reminder is about', () => {
  const { title, rule } =
    planTask('Remind me tomorrow at 9 to move the talk from Monday to Friday', 'Europe/Berlin', NOW) ?? {}
  expect([title, rule]).toEqual(['Move the talk from Monday to Friday', expect.not.stringContaining('RRULE')])
})

test.each([
  'Monday to Wednesday',
  'every weekday except Friday',
  'on Friday, May 23',
  'on Friday the 23rd',
  'on Friday in two weeks',
  'next Friday',
  'on Friday next week',
  'on the first Friday',
  'every second Friday of the month',
  'on Monday and Friday',
  'a week from tomorrow',
  'weekly on Friday',
  'monthly on the 15th',
  'daily until Friday',
  'every day but Sunday',
  'every day from 9 to 17 and',
  'in an hour and a quarter',
  'in 2 hours, 30 minutes',
  'next Fri',
  'on Jan 2',
  'on New Year’s Eve',
  'in five days',
  'next week on Friday',
  'on workdays',
  'in 20 minutes and again in 40 minutes or',
])('leaves to a language model what it does not understand: %s', (when) => {
  for (const question of [`Remind me ${when} at 9 pm to read`, `Remind me to read ${when} at 9 pm`]) {
    expect(planTask(question, 'Europe/Berlin', NOW)).toBeNull()
  }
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

test('has a reminder written that is for somebody else', () => {
  const plan = planTask('Every Monday at 9, write a reminder to the team', 'Europe/Berlin', NOW)
  expect(plan).toMatchObject({ isReminder: false, title: 'Write a reminder to the team' })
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

test.each([
  ['Remind me every Monday and Thursday at 7:30 to water', 'en', 'Every Monday and Thursday · 7:30 AM'],
  ['Remind me every Monday at 9 to water', 'de', 'Jeden Montag · 09:00'],
  ['Remind me every 4 hours to water', 'fr', 'Toutes les 4 heures'],
  ['Remind me every second Tuesday at 9 to water', 'de', 'Alle 2 Wochen · Dienstag · 09:00'],
  ['Remind me every month at 9 to water', 'fr', 'Chaque mois le 1er · 09:00'],
  ['Remind me every hour to water', 'ja', '1時間ごと'],
  ['Remind me tomorrow at 9 to water', 'zh-TW', '一次 · 上午9:00'],
])('says in the language of the screen when it runs: %s, %s', (question, language, text) => {
  const { rule = '' } = planTask(question, 'Europe/Berlin', NOW) ?? {}
  const atMs = Date.parse(nextRunAfter(rule, NOW) ?? '')
  expect(describeRule(rule, { atMs, timeZone: 'Europe/Berlin', language }).replace(/\s/g, ' ')).toBe(text)
})

test('a reminder’s prompt begins in the language of the screen, and its chat leaves that out', () => {
  const tasks = APP_LOCALES.map((locale) => taskOf(answerTextsFor(locale).reminder('äpfel kaufen')))
  expect(tasks).toEqual(APP_LOCALES.map(() => 'Äpfel kaufen'))
})

test.each([
  ['Every day at 23:34 write a line about my notes', 'Write a line about my notes.'],
  ['Every Monday, sum up my week.', 'Sum up my week.'],
  ['Sum up my notes each evening', 'Sum up my notes.'],
  ['Remind me every day at 9 to plan the week', 'plan the week.'],
  ['Remind me tomorrow at 9: plan the week', 'plan the week.'],
  ['Remind me to call Mrs Sunday tomorrow at 9 about the keys', 'call Mrs Sunday about the keys.'],
  ['Remind me to leave in twenty minutes', 'leave.'],
  ['Remind me to order paper every second Friday at 9', 'order paper.'],
  ['Remind me tomorrow at 8 to leave at 9', 'leave at 9.'],
  ['I want you to remind me tomorrow at about 5 pm to leave', 'leave.'],
  ['Remind me tomorrow what to bring', 'what to bring.'],
  ['Remind me tonight at a quarter to eight to leave', 'leave.'],
  ['Remind me to leave tomorrow at 2 p.m.', 'leave.'],
  ['Remind me at 4 pm to pack for tomorrow', 'pack for tomorrow.'],
])('the time is not part of what is asked then: %s', (question, action) => {
  expect(planTask(question, 'Europe/Berlin', NOW)?.action).toBe(action)
})

import { expect, test } from 'vitest'
import { APP_LOCALES } from '#shared/identity/app-locale'
import { answerTextsFor } from './answer-texts'
import { describeRule } from './describe-rule'
import { nextRunAfter } from './next-run'
import { planTask, taskOf } from './plan-task'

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
  ['Remind me to water quarter past 5pm', undefined, '2025-05-14T15:15:00.000Z'],
  ['Remind me at half past three to water', undefined, '2025-05-14T13:30:00.000Z'],
  ['remind me to call the lock keeper ten past 5pm', undefined, '2025-05-14T15:10:00.000Z'],
  ['Remind me at five minutes past three to turn the lamb', undefined, '2025-05-14T13:05:00.000Z'],
  ['Remind me at twenty-five to four to water', undefined, '2025-05-14T13:35:00.000Z'],
  ['Remind me at 1530 to water', undefined, '2025-05-14T13:30:00.000Z'],
  ['Remind me to water tomorrow at 245.', undefined, '2025-05-15T12:45:00.000Z'],
  ['Remind me to water 320 p.m.', undefined, '2025-05-14T13:20:00.000Z'],
  ['Remind me in twenty minutes to water', undefined, '2025-05-14T12:20:00.000Z'],
  ['Remind me tomorrow at seven to water', undefined, '2025-05-15T05:00:00.000Z'],
  ['Remind me at 4 p.m. to call Mrs Sunday', undefined, '2025-05-14T14:00:00.000Z'],
  ['Remind me at 5 pm to count the till', undefined, '2025-05-14T15:00:00.000Z'],
  ['> The old mill\n\nRemind me at 5 pm to call the lock keeper', undefined, '2025-05-14T15:00:00.000Z'],
  ['Remind me to take 2.5 mg at 8 pm', undefined, '2025-05-14T18:00:00.000Z'],
  ['Remind me to water at a quarter to eight tonight, please', undefined, '2025-05-14T17:45:00.000Z'],
  ['We sing on Friday. Remind me on Thursday at 9 that the bus leaves at 6', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me next Wednesday at 20:00 to water', undefined, '2025-05-21T18:00:00.000Z'],
  ['Remind me to water Monday to Friday at 9', 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR', '2025-05-15T07:00:00.000Z'],
  ['Remind me weekly on Friday at 9 to water', 'FREQ=WEEKLY;BYDAY=FR', '2025-05-16T07:00:00.000Z'],
  ['Remind me on Mondays at 9 to water', 'FREQ=WEEKLY;BYDAY=MO', '2025-05-19T07:00:00.000Z'],
  ['Remind me to send the report to Ben tomorrow at 9', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me to call Anna about the invoice on Friday at 3 pm', undefined, '2025-05-16T13:00:00.000Z'],
  ['Remind me to call April tomorrow at 9', undefined, '2025-05-15T07:00:00.000Z'],
  ['Remind me to order 20 bags of cement on Monday at 8', undefined, '2025-05-19T06:00:00.000Z'],
  ['The plumber called. Remind me to call him back at nine thirty tomorrow', undefined, '2025-05-15T07:30:00.000Z'],
  ['Hey, remind me to fetch Mia on Friday at 3', undefined, '2025-05-16T13:00:00.000Z'],
  ['remind me to water the plants Sat at 9 am', undefined, '2025-05-17T07:00:00.000Z'],
  ['Remind me at 7 pm Mon to Fri to water', 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR', '2025-05-14T17:00:00.000Z'],
  ['Remind me on Tuesdays and Thursdays at 4 to fetch Mia', 'FREQ=WEEKLY;BYDAY=TU,TH', '2025-05-15T14:00:00.000Z'],
  ['Remind me the day after tomorrow at 9 to water', undefined, '2025-05-16T07:00:00.000Z'],
  ['Remind me on June 3 at 9 to call the lock keeper', undefined, '2025-06-03T07:00:00.000Z'],
  ['Remind me to call the lock keeper on the 6th of January at 3', undefined, '2026-01-06T14:00:00.000Z'],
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

test('a delay ends in the minute that the clock will show', () => {
  const plan = planTask('Remind me in 2 minutes to stir the soup', 'Europe/Berlin', NOW + 10_000)
  expect(plan?.rule).toContain('T140200')
})

test.each([
  'Remind me in 2 weeks to call the lock keeper',
  'Remind me on May 13 at 9 to call the lock keeper',
  'Remind me next year to call the lock keeper',
  'Remind me on June 3 and 5 at 9 to call the lock keeper',
  'Remind me at 7 pm Monday to Thursday to water',
  'Remind me at 7:30 8 to call the lock keeper',
  'remind me to call the lock keeper tommorow at 5 pm',
  'remind me to call the lock keeper everyday at 5 pm',
  'remind me to call the lock keeper mon wed fri at 5 pm',
  'remind me at 5 pm to call the lock keeper thrusday',
  'remind me to call the lock keeper May fifteenth at 5 pm',
  'remind me to water 3pm and to call the lock keeper 5pm',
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
  'Remind me to leave in time for rehearsal tonight at 7',
  'Remind me to leave to catch the bus at 6 pm',
  'Remind me to call Anna 6.1. at 6 pm',
  'Remind me to bring the scores on the next rehearsal at 6 pm',
  'Remind me to call Father Friday at 5 pm',
  'Remind me to buy tickets to the concert on Friday',
  'Remind me to fetch Ben, his plane lands at 5 pm',
  'Remind me to submit the report by Friday',
  'Remind me to feed the cat twice daily',
  'Remind me to call Anna a week tomorrow',
  'Remind me about the dentist tomorrow at 3 pm',
  'Remind me tomorrow to get up at 6',
  'Remind me tomorrow evening at 12 to water',
  'Remind me at 5 pm to call Ben, make that 6 pm',
  'Remind me at 5 pm to call Ben. Also remind me at 6 pm to call Anna',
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
  'monthly on the 15th',
  'daily until Friday',
  'every day but Sunday',
  'every day from 9 to 17 and',
  'in an hour and a quarter',
  'in 2 hours, 30 minutes',
  'next Fri',
  'on June 31',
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

test('has a reminder written that is for somebody else', () => {
  const plan = planTask('Every Monday at 9, write a reminder to the team', 'Europe/Berlin', NOW)
  expect(plan).toMatchObject({ isReminder: false, title: 'Write a reminder to the team' })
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
  ['> The old\n> mill.\n\nRemind me at 5 pm about this', 'The old mill.'],
  ['> The old mill\n\nRemind me at 5 pm to send it to Ben', 'send it to Ben: The old mill.'],
  ['> The old mill\n\nRemind me at 5 pm to call Ben', 'call Ben.'],
])('the time is not part of what is asked then: %s', (question, action) => {
  expect(planTask(question, 'Europe/Berlin', NOW)?.action).toBe(action)
})

import { expect, test } from 'vitest'
import { askedDaysOf } from './asked-days'

const WEDNESDAY = '2026-12-30'
const LAST_WEEK = { from: '2026-12-21', to: '2026-12-28' }
const BEFORE_YESTERDAY = { from: '2026-12-28', to: '2026-12-29' }
const YESTERDAY = { from: '2026-12-29', to: '2026-12-30' }

test.each([
  ['Summarise my notes from last week', LAST_WEEK],
  ['Was habe ich letzte Woche notiert?', LAST_WEEK],
  ['Résume mes notes de la semaine dernière', LAST_WEEK],
  ['¿Qué escribí la semana pasada?', LAST_WEEK],
  ['O que escrevi na semana passada?', LAST_WEEK],
  ['总结我上周的笔记', LAST_WEEK],
  ['我上週寫了什麼？', LAST_WEEK],
  ['先週のノートをまとめて', LAST_WEEK],
  ['Mes notes de la semaine passée', LAST_WEEK],
  ['上个星期我写了什么？', LAST_WEEK],
  ['What did I write today?', { from: WEDNESDAY, to: '2026-12-31' }],
  ['Fasse meinen Tag zusammen', { from: WEDNESDAY, to: '2026-12-31' }],
  ['What did we decide yesterday about the budget?', YESTERDAY],
  ['How was my day yesterday?', YESTERDAY],
  ['Qu’est-ce que j’ai écrit hier ?', YESTERDAY],
  ['What did I write the day before yesterday?', BEFORE_YESTERDAY],
  ['Ce que j’ai écrit avant-hier', BEFORE_YESTERDAY],
  ['一昨日のノート', BEFORE_YESTERDAY],
  ['日本周辺のノート', null],
  ['Was steht hier über den Etat?', null],
  ['Was habe ich diese Woche geschrieben?', { from: '2026-12-28', to: '2026-12-31' }],
  ['What did I write this month?', { from: '2026-12-01', to: '2026-12-31' }],
  ['上个月我写了什么？', { from: '2026-11-01', to: '2026-12-01' }],
  ['When is the next meeting?', null],
  [`Shorten this: ${'We met yesterday. '.repeat(50)}`, null],
])('knows the days that are asked about: %s', (question, days) => {
  expect(askedDaysOf(question, WEDNESDAY)).toEqual(days)
})

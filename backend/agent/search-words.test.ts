import { expect, test } from 'vitest'
import { isOnlyAboutCalls, mentionsNotes, searchWordsOf } from './search-words'

test('finds the words of a question that holds a whole report', () => {
  expect(searchWordsOf('The wheel turns at ebb.\n'.repeat(5000))).toEqual(['wheel', 'turns', 'ebb'])
})

test('finds a person by what is theirs', () => {
  expect(searchWordsOf('What was Marit’s idea?')).toEqual(['marit', 'idea'])
})

test('finds Chinese people and companies, whose names are no words', () => {
  expect(searchWordsOf('赵敏的车是多少吨位？')).toEqual(['赵敏', '多少', '吨位'])
  expect(searchWordsOf('长虹配件厂给李强打电话了吗？')).toEqual(expect.arrayContaining(['长虹', '配件', '李强']))
  expect(searchWordsOf('前天的会议谈过什么？和长虹讲啥？')).toEqual(['长虹', '会议'])
})

test('finds the subject of a French question behind its elision', () => {
  expect(searchWordsOf('Quand est-ce que l’équipe mange à l’atelier ?')).toEqual(['equipe', 'mange', 'atelier'])
  const latest = 'Qu’est-ce que j’ai écrit aujourd’hui ?'
  expect([searchWordsOf(latest), mentionsNotes(latest)]).toEqual([[], true])
})

test.each([
  'Fass meine Notizen von heute zusammen',
  'Was habe ich letzte Woche notiert?',
  'What did I write down last week?',
  'What did we discuss yesterday?',
  'Was haben wir gestern besprochen?',
  'De quoi avons-nous parlé la semaine passée ?',
  '上个星期我们讨论了什么？',
  'Was habe ich diesen Monat aufgeschrieben?',
  'Résumez mes notes du mois dernier',
  '¿Qué anoté el mes pasado?',
  'O que anotei esta semana?',
  '上个月我写了什么？',
  '今月のノートをまとめて',
  'Résumez mes dernières notes',
  '¿Qué escribí ayer?',
  'O que escrevi ontem?',
  '先週のノートをまとめて',
  '昨日何を書きましたか',
  '¿Qué notas tengo?',
  'Quais notas eu tenho?',
  'どんなノートがある？',
  '我有哪些笔记？',
  '总结我最近的笔记',
])('is about the notes as a whole, and seeks no words in them: %s', (question) => {
  expect([searchWordsOf(question), mentionsNotes(question)]).toEqual([[], true])
})

test('takes no other question for one about the notes', () => {
  expect(['Is there another room?', 'Who notarised it?', 'Un été à Rome ?'].filter(mentionsNotes)).toEqual([])
})

test.each([
  'Summarise my last call',
  'Fasse mein letztes Gespräch zusammen',
  'Who promised what today?',
  'List my to-dos from today’s calls',
  'Was sind die Aufgaben aus dem letzten Gespräch?',
  'Which promises did I make in the meetings?',
  'Which clients have I talked to today?',
  'What was decided in the meetings?',
  'Compare my three interviews',
  'Fasse die Interviews von heute zusammen',
  'List all my promises with dates',
  'Summarise my day',
  'Mit wem habe ich heute telefoniert?',
  'Was habe ich heute versprochen?',
  'Qu’ai-je promis aujourd’hui ?',
  '¿Qué prometí ayer?',
  'O que prometi hoje?',
  'Com quem falei hoje?',
  'Resuma minha última ligação',
  'Resume mi última llamada',
  'Comparez mes trois entretiens',
  '¿Con quién hablé hoy?',
  '我今天答应了什么？',
  '今日何を約束しましたか',
  '今日のインタビューをまとめて',
  '总结今天的采访',
  '比较我最近的两次会议',
  '最後の通話を要約して',
])('is about calls as a whole: %s', (question) => {
  expect(isOnlyAboutCalls(question)).toBe(true)
})

test('takes no question with a subject for one about calls as a whole', () => {
  const questions = ['What did I promise Margaret?', 'Which bird is that?', 'What are my tasks today?', 'Why?']
  expect(questions.filter((question) => isOnlyAboutCalls(question))).toEqual([])
})

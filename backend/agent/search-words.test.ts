import { expect, test } from 'vitest'
import { mentionsNotes, searchWordsOf } from './search-words'

test('finds the words of a question that holds a whole report', () => {
  expect(searchWordsOf('The wheel turns at ebb.\n'.repeat(5000))).toEqual(['wheel', 'turns', 'ebb'])
})

test('finds the subject of a French question behind its elision', () => {
  expect(searchWordsOf('Quand est-ce que l’équipe mange à l’atelier ?')).toEqual(['equipe', 'mange', 'atelier'])
  const latest = 'Qu’est-ce que j’ai écrit aujourd’hui ?'
  expect([searchWordsOf(latest), mentionsNotes(latest)]).toEqual([[], true])
})

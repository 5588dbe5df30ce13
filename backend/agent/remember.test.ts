import { expect, test } from 'vitest'
import type { AccountData } from '../account/account-data'
import { addMemory, readMemory, recallMemories } from './remember'

const dataWith = (settings: Record<string, string> = {}) => ({ settings, memories: [] }) as unknown as AccountData

test.each([
  ['Please remember that I take my tea without sugar.', 'I take my tea without sugar.'],
  ['Merk dir: Der Müller heißt Joost.', 'Der Müller heißt Joost.'],
  ['Merke dir, dass ich Tee trinke', 'Dass ich Tee trinke'],
  ['Souviens-toi que j’habite à Lyon.', 'J’habite à Lyon.'],
  ['Retenez qu’il pleut souvent.', 'Il pleut souvent.'],
  ['Recuerda que vivo en Lugo.', 'Vivo en Lugo.'],
  ['Lembre-se de que moro em Braga.', 'Moro em Braga.'],
  ['Lembre-se que moro em Braga.', 'Moro em Braga.'],
  ['Merken Sie sich bitte: ich trinke Tee', 'Ich trinke Tee'],
  ['请记住，我喜欢喝茶。', '我喜欢喝茶。'],
  ['紅茶が好きだということを覚えておいて', '紅茶が好きだ'],
  ['覚えておいて：締め切りは金曜日。', '締め切りは金曜日。'],
  ['担当者は佐藤さんです。覚えておいてね。', '担当者は佐藤さんです'],
  ['Remember to buy milk', null],
  ['Do you remember that I moved?', null],
  ['Remember that I moved? Where to?', null],
])('%s', (question, memory) => {
  expect(readMemory(dataWith(), question)).toBe(memory)
})

test('recalls the newest memories first, each once, and neither adds nor recalls any while memory is off', () => {
  const data = dataWith()
  for (const content of ['Drinks tea', 'Lives in Lugo', 'x'.repeat(400), 'Drinks tea']) addMemory(data, content)
  expect(recallMemories(data, 50)).toEqual(['Drinks tea', 'Lives in Lugo'])
  data.settings.memory_switch = '0'
  expect([readMemory(data, 'Remember that I moved'), recallMemories(data, 50)]).toEqual([null, []])
})

import { expect, test } from 'vitest'
import { toModelLanguage } from './model-languages'
import { tidyText } from './tidy-text'

test.each([
  [' Yes (mostly). ', 'Yes (mostly).'],
  [' [Music]', ''],
  ['(wind blowing)', ''],
  ['*sighs*', ''],
  ['Set a[0] to 2 * 3 * 4.', 'Set a[0] to 2 * 3 * 4.'],
  [' ... ', ''],
  [`Go on and on${' and on'.repeat(40)}`, 'Go on and on'],
  ['ha ha ha', 'ha ha ha'],
  ['Bis m\uFFFD\uFFFDorgen.\uFFFD', 'Bis morgen.'],
])('"%s" is "%s"', (heard, text) => {
  expect(tidyText(heard, 'en', 'Hans')).toBe(text)
})

test('Chinese is written in the script that was asked for, whichever was heard', () => {
  const texts = ['裡面的軟件', '里面的软件']
  expect(texts.map((heard) => tidyText(heard, 'zh', 'Hans'))).toEqual(['里面的软件', '里面的软件'])
  expect(texts.map((heard) => tidyText(heard, 'zh', 'Hant'))).toEqual(['裡面的軟件', '裡面的軟件'])
  expect(tidyText('学校', 'ja', 'Hant')).toBe('学校')
})

test('Traditional Chinese keeps its characters, also those that Simplified Chinese uses for others', () => {
  const texts = ['我姓余', '范先生和涂小姐明天會來', '岳飛的故事']
  expect(texts.map((heard) => tidyText(heard, 'zh', 'Hant'))).toEqual(texts)
})

test('Chinese gets wide marks, but not within numbers or English', () => {
  const heard = '发出1,250件货, 客户付款了吗?他说OK,谢谢! Well, yes!'
  expect(tidyText(heard, 'zh', 'Hans')).toBe('发出1,250件货，客户付款了吗？他说OK，谢谢！Well, yes!')
})

test('languages have the model’s names, and unknown ones none', () => {
  const names = ['eng', 'zh-Hant', 'fil', 'pt-BR', 'auto', 'und-Hant', 'xx', '', null]
  expect(names.map(toModelLanguage)).toEqual(['en', 'zh', 'tl', 'pt', null, null, null, null, null])
})

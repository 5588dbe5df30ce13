import { expect, test } from 'vitest'
import { decodeText } from './decode-text'

const hex = (text: string) => Uint8Array.from(Buffer.from(text, 'hex'))
const latin = (text: string) => Uint8Array.from(Buffer.from(text, 'latin1'))

test.each([
  ['UTF-8', Uint8Array.from(Buffer.from('Müller 中国')), 'Müller 中国'],
  ['UTF-8 with a mark', hex('efbbbfcaa4'), 'ʤ'],
  [
    'UTF-8 that was cut within a character',
    Uint8Array.from(Buffer.from('会議の記録').subarray(1)),
    '\ufffd\ufffd議の記録',
  ],
  ['UTF-16, little-endian', hex('fffe2d4e'), '中'],
  ['UTF-16, big-endian', hex('feff4e2d'), '中'],
  ['Windows-1252 from Germany', latin('Müller;Größe;1.234,56'), 'Müller;Größe;1.234,56'],
  ['Windows-1252 with a capital', latin('Ärzte'), 'Ärzte'],
  ['Windows-1252 from Brazil', latin('Descrição da situação'), 'Descrição da situação'],
  ['Windows-1252 with a price', hex('31329631352080209361f16f94'), '12–15 € “año”'],
  ['GBK', hex('b4fac2eb2cc3fbb3c6'), '代码,名称'],
  ['Big5', hex('a54ebd582ca657bad9'), '代碼,名稱'],
  ['Shift JIS', hex('8352815b8368815b2c938c8b9e'), 'コードー,東京'],
])('reads %s', (_, bytes, text) => {
  expect(decodeText(bytes)).toBe(text)
})

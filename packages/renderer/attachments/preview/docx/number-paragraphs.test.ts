import { expect, test } from 'vitest'
import { alignNumbers, keepNumberStyles, type NumberingPart, numberParagraphs } from './number-paragraphs'

const levels = [
  { level: 0, start: '1' },
  { level: 1, start: '1' },
  { level: 2, start: '5', restart: 0 },
]
const contract: NumberingPart = {
  abstractNumberings: [{ id: 'clauses', levels }],
  numberings: [
    { id: '1', abstractId: 'clauses', overrides: [] },
    { id: '2', abstractId: 'clauses', overrides: [] },
    { id: '3', abstractId: 'clauses', overrides: [{ level: 0, start: 7 }] },
  ],
}

/** The numbers that the paragraphs of these lists and levels show, such as "2.1". */
function numbersOf(paragraphs: string[]): string[] {
  const elements = paragraphs.map((name) => ({
    className: `docx-num-${name}`,
    classList: { replace() {} },
    style: { counterReset: '' },
  }))
  numberParagraphs({ querySelectorAll: () => elements } as unknown as HTMLElement, contract)
  return elements.map(({ style }) => {
    const values =
      style.counterReset
        .split(', ')[0]
        ?.match(/(?<= )-?\d+/g)
        ?.map(Number) ?? []
    return [...values.slice(0, -1), (values.at(-1) ?? 0) + 1].join('.')
  })
}

test('paragraphs count on across lists of one kind, begin again below a new heading, and follow a new start', () => {
  const paragraphs = ['1-0', '1-1', '1-1', '1-2', '1-0', '1-1', '1-2', '2-0', '3-0', '3-undefined', '1-0']
  expect(numbersOf(paragraphs)).toEqual(['1', '1.1', '1.2', '1.2.5', '2', '2.1', '2.1.6', '3', '7', '8', '9'])
})

test('each part of a number keeps the style of its level', () => {
  const rule = (level: number, content: string) => `p.docx-num-1-${level}:before {\n  content: ${content};\n}\n`
  const first = rule(0, '"counter(docx-num-1-0, upper-roman)"')
  const css = first + rule(1, '"counter(docx-num-1-0, decimal)"."counter(docx-num-1-1, decimal)"')
  expect(keepNumberStyles(css)).toBe(
    first + rule(1, '"counter(docx-num-1-0, upper-roman)"."counter(docx-num-1-1, decimal)"'),
  )
})

test('a number is as wide as the indentation of the lines below it', () => {
  const css = 'p.docx-num-1-0:before {\n  content: "1.\\9";\n}\np.docx-num-1-0 {\n  text-indent: -36.00pt;\n}\n'
  expect(alignNumbers(css)).toMatch(
    /^p\.docx-num-1-0 > \.number:before {\n {2}content: "1\.";.* min-width: var\(--hanging.*text-indent: -36\.00pt; --hanging: 36\.00pt;/s,
  )
})

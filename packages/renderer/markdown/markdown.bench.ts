import { marked } from 'marked'
import type { BenchRow } from '#shared/bench/bench-row'
import { inlineMathExtension, mathBlockExtension } from './dialect/math-extensions'
import { parseMarkdownBlocks } from './dialect/parse-markdown-blocks'
import { generateMarkdown } from './generate-markdown'

const parse = (text: string) => parseMarkdownBlocks(text, { extensions: [mathBlockExtension, inlineMathExtension] })

/** The best time of each task. They take turns, so that a busy machine slows both alike. */
function compare(first: () => unknown, second: () => unknown, rounds: number): string {
  const best = [Infinity, Infinity]
  for (let round = 0; round < rounds; round += 1) {
    ;[first, second].forEach((task, index) => {
      const start = performance.now()
      task()
      best[index] = Math.min(best[index] ?? Infinity, performance.now() - start)
    })
  }
  const [firstMs = 0, secondMs = 0] = best
  return `${(firstMs / secondMs).toFixed(2)} x (${firstMs.toFixed(1)} ms)`
}

export function measure(): BenchRow[] {
  const reply = generateMarkdown(100_000)
  const hostile = ['*', '[', '>'].map((character) => {
    // The letter keeps a line of asterisks from being a divider.
    const [large = '', small = ''] = [1_000_000, 100_000].map((length) => `${character.repeat(length)}a`)
    const value = compare(
      () => parse(large),
      () => parse(small),
      15,
    )
    return { what: `1 MB of "${character}" against 100 kB`, value, aim: 'at most 15 x' }
  })
  const value = compare(
    () => parse(reply),
    () => marked.lexer(reply),
    40,
  )
  return [{ what: 'parsing a 100 kB reply, against marked', value, aim: 'at most 1 x' }, ...hostile]
}

import { readFileSync } from 'node:fs'
import path from 'node:path'
import { foldText } from '#shared/text/fold-text'

/** The words that the model knows as a whole, mostly English ones. It puts others together from syllables, as they sound. */
export function readModelWords(modelFolder: string): ReadonlySet<string> {
  // Each line holds a piece of text in Base64, and its number. A piece that begins a word begins with a space.
  const lines = readFileSync(path.join(modelFolder, 'base-tokens.txt'), 'utf8').split('\n')
  const pieces = lines.map((line) => Buffer.from(line.split(' ', 1)[0] ?? '', 'base64').toString())
  return new Set(pieces.flatMap((piece) => (/^ \p{L}+$/u.test(piece) ? foldText(piece.slice(1)) : [])))
}

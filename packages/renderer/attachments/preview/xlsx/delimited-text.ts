const DELIMITED_EXTENSIONS = new Set(['csv', 'tsv'])
/** Where two fit equally, the first is it: a comma may belong to the numbers, and all but a tab to the texts. */
const SEPARATORS = ['\t', ';', ',']
const SAMPLE = { characters: 20_000, lines: 20 }
const QUOTED = /"(?:[^"]|"")*"/g
/** A spreadsheet program can name the separator in a line of its own. */
const SEPARATOR_LINE = /^sep=(.)\r?\n/

const PLACEHOLDER_BASE = 'https://file.invalid'

export function fileExtensionOfUrl(url: string): string {
  const match = URL.canParse(url, PLACEHOLDER_BASE)
    ? /\.([a-z\d]+)\/*$/i.exec(new URL(url, PLACEHOLDER_BASE).pathname)
    : /\.([a-z\d]+)(?:[?#].*)?$/is.exec(url)
  return match?.[1]?.toLowerCase() ?? ''
}

export function isDelimitedTextUrl(url: string): boolean {
  return DELIMITED_EXTENSIONS.has(fileExtensionOfUrl(url))
}

/** Returns the text with a first line that names its separator. */
export function nameSeparator(text: string): string {
  if (SEPARATOR_LINE.test(text)) return text
  const lines = text
    .slice(0, SAMPLE.characters)
    .replace(QUOTED, '')
    .split(/\r\n|\r|\n/)
  const sample = lines.filter((line) => line.trim() !== '').slice(0, SAMPLE.lines)
  let best = { separator: ',', lineCount: 0 }
  for (const separator of SEPARATORS) {
    const lineCount = sample.filter((line) => line.includes(separator)).length
    if (lineCount > best.lineCount) best = { separator, lineCount }
  }
  return `sep=${best.separator}\n${text}`
}

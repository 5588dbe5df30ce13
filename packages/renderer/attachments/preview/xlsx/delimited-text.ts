const DELIMITERS = new Map([
  ['csv', ','],
  ['tsv', '\t'],
])

const BYTE_ORDER_MARKS = [
  { encoding: 'utf-8', mark: [0xef, 0xbb, 0xbf] },
  { encoding: 'utf-16le', mark: [0xff, 0xfe] },
  { encoding: 'utf-16be', mark: [0xfe, 0xff] },
]

const PLACEHOLDER_BASE = 'https://file.invalid'

export function fileExtensionOfUrl(url: string): string {
  const match = URL.canParse(url, PLACEHOLDER_BASE)
    ? /\.([a-z\d]+)\/*$/i.exec(new URL(url, PLACEHOLDER_BASE).pathname)
    : /\.([a-z\d]+)(?:[?#].*)?$/is.exec(url)
  return match?.[1]?.toLowerCase() ?? ''
}

/** Undefined for a file that is not delimited text. */
export function delimiterForUrl(url: string): string | undefined {
  return DELIMITERS.get(fileExtensionOfUrl(url))
}

/** Goes by the byte-order mark. Without one, what is not valid UTF-8 is taken for Chinese text. */
export function decodeTextBytes(bytes: Uint8Array): string {
  const marked = BYTE_ORDER_MARKS.find(({ mark }) => mark.every((byte, index) => bytes[index] === byte))
  if (marked !== undefined) return new TextDecoder(marked.encoding).decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

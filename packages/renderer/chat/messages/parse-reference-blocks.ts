export type ReferenceBlock = { readonly key: string; readonly title: string; readonly source: string } & (
  | { readonly kind: 'todo'; readonly id: string }
  | { readonly kind: 'event'; readonly detail: string }
)

type Kind = ReferenceBlock['kind']

const HEADER = /^\[(Todo|Event)\]\s*$/
const FENCE = /^ {0,3}(`{3,}|~{3,})/
const FIELD = /^([A-Za-z][A-Za-z ]*):\s*(.*)$/

const LABELS: Record<Kind, readonly string[]> = {
  todo: ['Content', 'Id', 'Title', 'Date', 'Time', 'Status', 'Priority'],
  event: ['Title', 'Time', 'Date', 'Time zone', 'Location', 'Id', 'Description', 'Repeat'],
}

/** Splits a question into its prose and the todos and events that are written into it. */
export function parseReferenceBlocks(text: string): { text: string; references: ReferenceBlock[] } {
  const lines = text.split('\n')
  const headers = findHeaders(lines)
  if (headers[0] === undefined) return { text, references: [] }

  const prose = lines.slice(0, headers[0].index)
  const references: ReferenceBlock[] = []
  for (const [position, { kind, index }] of headers.entries()) {
    const block = lines.slice(index, headers[position + 1]?.index)
    const reference = readBlock(kind, `${kind}:${index}`, block)
    if (reference === undefined) prose.push(...block)
    else references.push(reference)
  }
  return { text: prose.join('\n').trim(), references }
}

function findHeaders(lines: readonly string[]): { kind: Kind; index: number }[] {
  const headers: { kind: Kind; index: number }[] = []
  let openFence: string | undefined
  for (const [index, line] of lines.entries()) {
    const fence = FENCE.exec(line)?.[1]
    if (openFence !== undefined) openFence = fence?.startsWith(openFence) ? undefined : openFence
    else if (fence !== undefined) openFence = fence
    else if (HEADER.test(line)) headers.push({ kind: line.startsWith('[Todo]') ? 'todo' : 'event', index })
  }
  return headers
}

function readBlock(kind: Kind, key: string, lines: readonly string[]): ReferenceBlock | undefined {
  const fields = new Map<string, string>()
  let current: string | undefined
  for (const line of lines.slice(1).map((raw) => raw.replace(/\r$/, ''))) {
    const [, label = '', value = ''] = FIELD.exec(line) ?? []
    if (LABELS[kind].includes(label)) {
      current = label
      fields.set(label, value)
    } else if (current !== undefined) {
      fields.set(current, `${fields.get(current)}\n${line}`)
    }
  }

  const read = (label: string) => fields.get(label)?.trim()
  const source = lines.join('\n').trimEnd()
  if (kind === 'todo') {
    const [title, id] = [read('Content'), read('Id')]
    return title && id ? { kind, key, id, title, source } : undefined
  }
  const [title, time] = [read('Title'), read('Time') ?? read('Date')]
  const detail = [time, read('Time zone'), read('Location')].filter(Boolean).join(' · ')
  return title && time ? { kind, key, title, detail, source } : undefined
}

import { escapeHtml } from '../escape-html'

export interface Token {
  readonly value: string
  readonly className?: string
}

type Data = Readonly<Record<string, string>>

interface DecorationLook {
  readonly className: string
  readonly data?: Data
}

interface RangeDecoration extends DecorationLook {
  readonly range: readonly [start: number, end: number]
}

interface LineDecoration extends DecorationLook {
  /** Counted from 1. */
  readonly lines: readonly number[]
}

export type Decoration = RangeDecoration | LineDecoration

export type OutputNode = string | { classNames: string[]; data?: Data; children: OutputNode[] }

export interface LayoutOptions {
  readonly lineNumbers?: boolean
  readonly decorations?: readonly Decoration[]
}

export function layoutHighlightLines(
  tokens: readonly Token[],
  { lineNumbers, decorations = [] }: LayoutOptions,
): OutputNode[] {
  const byRange = decorations.filter((decoration) => 'range' in decoration)
  const byLine = new Map<number, LineDecoration[]>()
  for (const decoration of decorations) {
    if (!('lines' in decoration)) continue
    for (const line of decoration.lines) byLine.set(line, [...(byLine.get(line) ?? []), decoration])
  }
  if (!lineNumbers && byLine.size === 0) return sliceTokens(tokens, 0, byRange)

  const lines = splitTokenLines(tokens)
  const nodes: OutputNode[] = []
  let offset = 0
  lines.forEach((lineTokens, index) => {
    const isLast = index === lines.length - 1
    if (isLast && index > 0 && lineTokens.length === 0) return
    const covering = byLine.get(index + 1) ?? []
    nodes.push({
      classNames: ['th-line', ...covering.map(({ className }) => className)],
      data: Object.assign({}, ...covering.map(({ data }) => data), { line: String(index + 1) }),
      children: sliceTokens(lineTokens, offset, byRange),
    })
    if (!isLast) nodes.push('\n')
    offset += lineTokens.reduce((length, { value }) => length + value.length, 1)
  })
  return nodes
}

function splitTokenLines(tokens: readonly Token[]): Token[][] {
  const lines: Token[][] = [[]]
  for (const token of tokens) {
    token.value.split('\n').forEach((value, index) => {
      if (index > 0) lines.push([])
      if (value !== '') lines.at(-1)?.push({ ...token, value })
    })
  }
  return lines
}

/** Cuts the tokens, which begin at `offset`, at the edges of the decorations and wraps the pieces. */
function sliceTokens(tokens: readonly Token[], offset: number, decorations: readonly RangeDecoration[]): OutputNode[] {
  const edges = [...new Set(decorations.flatMap(({ range }) => range))].sort((a, b) => a - b)
  const nodes: OutputNode[] = []
  let from = offset
  for (const { value, className } of tokens) {
    const start = from
    const end = start + value.length
    for (const to of [...edges.filter((edge) => edge > start && edge < end), end]) {
      let node: OutputNode = value.slice(from - start, to - start)
      if (className) node = { classNames: ['th-token', `th-${className}`], children: [node] }
      for (const { range, className: added, data } of decorations) {
        if (range[0] <= from && to <= range[1]) node = { classNames: ['th-decoration', added], data, children: [node] }
      }
      nodes.push(node)
      from = to
    }
  }
  return nodes
}

export function serializeNodes(nodes: readonly OutputNode[]): string {
  return nodes
    .map((node) => {
      if (typeof node === 'string') return escapeHtml(node)
      const data = Object.entries(node.data ?? {})
        .map(([name, value]) => ` data-${name.replace(/[^\w-]/g, '')}="${escapeHtml(value)}"`)
        .join('')
      return `<span class="${escapeHtml(node.classNames.join(' '))}"${data}>${serializeNodes(node.children)}</span>`
    })
    .join('')
}

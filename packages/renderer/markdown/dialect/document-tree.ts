import type { ColumnAlignment, LinkTarget } from '../syntax/block-lines'

export type InlineNode =
  | { type: 'text' | 'inlineCode' | 'inlineHtml'; value: string }
  | { type: 'strong' | 'emphasis' | 'strike'; children: InlineNode[] }
  | { type: 'link'; href: string; title?: string; children: InlineNode[] }
  | { type: 'image'; src: string | undefined; alt: string; title?: string }
  | { type: 'footnoteReference'; id: string; number: number; referenceIndex?: number }
  | { type: 'break' }

export interface CodeFenceInfo {
  lang?: string
  meta?: string
  title?: string
  file?: string
  framework?: string
  highlightLines?: number[]
}

export interface CodeNode extends CodeFenceInfo {
  type: 'code'
  value: string
}

export interface ListItem {
  children: BlockNode[]
  checked?: boolean
}

export interface FootnoteItem {
  id: string
  number: number
  children: BlockNode[]
}

export type BlockNode =
  | { type: 'heading'; depth: number; children: InlineNode[]; id?: string; framework?: string }
  | { type: 'paragraph'; children: InlineNode[] }
  | CodeNode
  | { type: 'list'; ordered: boolean; start?: number; loose: boolean; items: ListItem[] }
  | { type: 'blockquote'; children: BlockNode[] }
  | { type: 'table'; header: InlineNode[][]; align: ColumnAlignment[]; rows: InlineNode[][][] }
  | { type: 'callout'; kind: string; title: string; children: BlockNode[] }
  | { type: 'thematicBreak' }
  | { type: 'html'; value: string }
  | { type: 'footnotes'; items: FootnoteItem[] }
  | {
      type: 'component'
      name: string
      tagName: string
      attributes: Record<string, string>
      properties: Record<string, unknown>
      children: BlockNode[]
    }

export interface RootNode {
  type: 'root'
  children: BlockNode[]
  frontmatter?: string
}

export interface MarkdownExtension {
  readonly name: string
  /** Returns a block after consuming its lines, or nothing. */
  parseBlock?(lines: readonly string[], index: number, consume: (count: number) => void): BlockNode | undefined
  /** Offered at a dollar sign and at a backslash. `end` is the offset after the node. */
  parseInline?(text: string, index: number): { node: InlineNode; end: number } | undefined
  transformDocument?(root: RootNode, options: ParseOptions): RootNode | undefined
}

export interface Footnote {
  readonly label: string
  readonly content: string
  readonly id: string
}

export interface ParseOptions {
  /** On by default. */
  readonly frontmatter?: boolean
  readonly headingIds?: boolean
  readonly allowHtml?: boolean
  readonly extensions?: readonly MarkdownExtension[]
}

/** The options during one parse, with the definitions that the document holds. */
export interface DocumentOptions extends ParseOptions {
  readonly references?: ReadonlyMap<string, LinkTarget>
  readonly footnotes?: ReadonlyMap<string, Footnote>
  /** Key to number, in the order of first reference. */
  readonly footnoteOrder?: Map<string, number>
  readonly footnoteCounts?: Map<string, number>
}

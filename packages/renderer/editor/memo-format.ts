// Lists and cards import this module, so it takes only types from the editor framework.
import type { Editor } from '@tiptap/core'
import * as m from '#renderer/messages/editor'

const MEMO_COLOR_IDS = [
  'undyed',
  'madder',
  'weld',
  'moss',
  'verdigris',
  'woad',
  'heather',
  'cochineal',
  'walnut',
] as const

type MemoColorId = (typeof MEMO_COLOR_IDS)[number]

export interface MemoColor {
  readonly id: MemoColorId
  readonly cssVar: string
}

const toMemoColor = (id: MemoColorId): MemoColor => ({ id, cssVar: `var(--memo-${id})` })
const DEFAULT_COLOR = toMemoColor('undyed')

export const MEMO_COLORS: readonly MemoColor[] = MEMO_COLOR_IDS.map(toMemoColor)

/** Finds the palette entry by id or CSS value. A missing or unknown colour gives the default. */
export function findMemoColor(color?: string | null): MemoColor {
  const value = color?.trim().toLowerCase()
  return MEMO_COLORS.find(({ id, cssVar }) => value === id || value === cssVar) ?? DEFAULT_COLOR
}

/** Returns the CSS value to show for a stored colour. */
export function normalizeMemoColor(color?: string | null): string {
  return findMemoColor(color).cssVar
}

/** Whether the colour needs a border to stay visible. */
export function isLightMemoColor(value: string): boolean {
  return findMemoColor(value).id === 'undyed'
}

export const TABLE_CELL_MIN_WIDTH = 120

interface TableJson {
  readonly content?: readonly TableJson[]
  readonly attrs?: { readonly colspan?: number; readonly colwidth?: readonly number[] | null }
}

/** `colgroup` holds one CSS declaration per column. The table has a fixed width only when every column has one. */
export function computeTableColumnWidths(table: TableJson, cellMinWidth: number) {
  const widths = (table.content?.[0]?.content ?? []).flatMap(({ attrs }) =>
    Array.from({ length: attrs?.colspan ?? 1 }, (_, index) => attrs?.colwidth?.[index] ?? 0),
  )
  const total = `${widths.reduce((sum, width) => sum + (width || cellMinWidth), 0)}px`
  const isFixed = widths.length > 0 && widths.every((width) => width > 0)
  return {
    colgroup: widths.map((width) =>
      width ? `width: ${Math.max(width, cellMinWidth)}px` : `min-width: ${cellMinWidth}px`,
    ),
    tableWidth: isFixed ? total : '',
    tableMinWidth: isFixed ? '' : total,
  }
}

interface PlaceholderContext {
  editorIsEmpty: boolean
  nodeType: string
  nodeHasContent: boolean
  hasAnchor: boolean
}

/** Returns an empty string for blocks that show no placeholder. */
export function resolvePlaceholderText({ editorIsEmpty, nodeType, nodeHasContent, hasAnchor }: PlaceholderContext) {
  if (nodeHasContent || !hasAnchor) return ''
  if (nodeType === 'heading') return m.editorPlaceholderHeading()
  if (nodeType !== 'paragraph') return ''
  return editorIsEmpty ? m.editorPlaceholderEmpty() : m.editorPlaceholderLine()
}

export const BLOCK_KIND_LABELS = {
  text: m.editorText,
  heading_1: m.editorHeading1,
  heading_2: m.editorHeading2,
  heading_3: m.editorHeading3,
  bullet_list: m.editorBulletList,
  ordered_list: m.editorOrderedList,
  task_list: m.editorTaskList,
  quote: m.editorQuote,
  code_block: m.editorCodeBlock,
} as const

export type BlockKindId = keyof typeof BLOCK_KIND_LABELS

const KIND_BY_NODE_TYPE: Readonly<Record<string, BlockKindId>> = {
  bulletList: 'bullet_list',
  orderedList: 'ordered_list',
  taskList: 'task_list',
  blockquote: 'quote',
  codeBlock: 'code_block',
}

/** The innermost block at the start of the selection that is more than a paragraph. */
export function activeBlockKind(editor: Editor): BlockKindId {
  const { doc, selection } = editor.state
  // A block that is selected as a node starts after the selection's start.
  const $from = selection.$from.nodeAfter?.isTextblock ? doc.resolve(selection.from + 1) : selection.$from
  for (let depth = $from.depth; depth > 0; depth -= 1) {
    const { type, attrs } = $from.node(depth)
    if (type.name === 'heading') return attrs.level === 1 ? 'heading_1' : attrs.level === 2 ? 'heading_2' : 'heading_3'
    const kind = KIND_BY_NODE_TYPE[type.name]
    if (kind !== undefined) return kind
  }
  return 'text'
}

export function blockTypeLabel(editor: Editor): string {
  return BLOCK_KIND_LABELS[activeBlockKind(editor)]()
}

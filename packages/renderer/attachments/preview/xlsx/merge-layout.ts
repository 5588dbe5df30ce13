export interface CellAddress {
  readonly r: number
  readonly c: number
}

/** From its start cell to its end cell, both included. */
export interface MergeRange {
  readonly s: CellAddress
  readonly e: CellAddress
}

export interface MergeLayout {
  readonly spans: ReadonlyMap<string, { readonly rowSpan: number; readonly colSpan: number }>
  readonly covered: ReadonlySet<string>
}

export const cellKey = (row: number, column: number) => `${row}:${column}`

export function clipMerges(merges: readonly MergeRange[], lastRow: number, lastColumn: number): MergeRange[] {
  return merges
    .filter(({ s }) => s.r <= lastRow && s.c <= lastColumn)
    .map(({ s, e }) => ({ s, e: { r: Math.min(e.r, lastRow), c: Math.min(e.c, lastColumn) } }))
}

/** Splits the merges so that none crosses a multiple of `rowCount`. */
export function splitMerges(merges: readonly MergeRange[], rowCount: number): MergeRange[] {
  return merges.flatMap(({ s, e }) => {
    const pieces: MergeRange[] = []
    for (let top = s.r; top <= e.r; top += rowCount - (top % rowCount)) {
      pieces.push({ s: { r: top, c: s.c }, e: { r: Math.min(e.r, top - (top % rowCount) + rowCount - 1), c: e.c } })
    }
    return pieces
  })
}

/** Clip the merges first: one can cover a whole sheet. */
export function buildMergeLayout(merges: readonly MergeRange[]): MergeLayout {
  const spans = new Map<string, { rowSpan: number; colSpan: number }>()
  const covered = new Set<string>()
  for (const { s, e } of merges) {
    const key = cellKey(s.r, s.c)
    if (spans.has(key) || covered.has(key)) continue
    spans.set(key, { rowSpan: e.r - s.r + 1, colSpan: e.c - s.c + 1 })
    for (let row = s.r; row <= e.r; row += 1) {
      for (let column = row === s.r ? s.c + 1 : s.c; column <= e.c; column += 1) covered.add(cellKey(row, column))
    }
  }
  return { spans, covered }
}

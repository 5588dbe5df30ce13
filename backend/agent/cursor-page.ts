/** The cursor is the position of the page's first item. */
export function readCursorPage<Item>(items: readonly Item[], cursor: string | undefined, size = 50) {
  const start = Number(cursor) || 0
  return {
    items: items.slice(start, start + size),
    nextCursor: start + size < items.length ? String(start + size) : null,
  }
}

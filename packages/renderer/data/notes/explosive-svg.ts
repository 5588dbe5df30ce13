/** Far above a detailed map or a plot with a marker for each point. */
const MAX_DRAWN_ELEMENTS = 1_000_000
const REFERENCE = /(?:^\s*|url\(\s*['"]?)#([^'")\s]+)/g

/**
 * Whether an SVG multiplies itself through references to its own parts. Pictures are laid out on the page's thread, so
 * one kilobyte of this would freeze the window each time it shows the note.
 */
export async function isExplosiveSvg(file: File): Promise<boolean> {
  if (file.type !== 'image/svg+xml') return false
  const svg = new DOMParser().parseFromString(await file.text(), 'image/svg+xml')
  const counts = new Map<Element, number>()

  function countDrawn(element: Element): number {
    const known = counts.get(element)
    if (known !== undefined) return known
    // A browser ignores a reference that leads back to itself.
    counts.set(element, 0)
    const targets = [...element.attributes].flatMap(({ value }) =>
      [...value.matchAll(REFERENCE)].flatMap(([, id = '']) => svg.getElementById(id) ?? []),
    )
    const count = [...element.children, ...targets].reduce((sum, part) => sum + countDrawn(part), 1)
    counts.set(element, count)
    return count
  }

  return countDrawn(svg.documentElement) > MAX_DRAWN_ELEMENTS
}

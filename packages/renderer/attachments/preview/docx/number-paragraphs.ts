interface NumberingLevel {
  readonly level: number
  readonly start?: string
  /** This level begins again only after a level before this one; 0 stands for never. */
  readonly restart?: number
}

/** What we use of the document's lists. Lists of one definition go on from one another. */
export interface NumberingPart {
  readonly numberings: readonly {
    readonly id: string
    readonly abstractId?: string
    readonly overrides: readonly { readonly level: number; readonly start?: number }[]
  }[]
  readonly abstractNumberings: readonly { readonly id: string; readonly levels: readonly NumberingLevel[] }[]
}

const LIST_CLASS = /docx-num-(\d+)-(\d+|undefined)/
const LEVEL_RULE = /\.(docx-num-\d+-\d+):before \{[^}]*?counter\(\1, ([\w-]+)\)/g
const LEVEL_COUNTER = /counter\((docx-num-\d+-\d+), ([\w-]+)\)/g

/**
 * Gives every paragraph of a list its number. The renderer leaves the counting to a stylesheet, which loses count where
 * pages are laid out on their own.
 */
export function numberParagraphs(pages: HTMLElement, { numberings, abstractNumberings }: NumberingPart): void {
  const definitions = new Map(abstractNumberings.map(({ id, levels }) => [id, levels]))
  const lists = new Map(numberings.map((list) => [list.id, list]))
  const counts = new Map<string, (number | undefined)[]>()
  const begun = new Set<string>()

  for (const paragraph of pages.querySelectorAll<HTMLElement>('p[class*="docx-num-"]')) {
    const [className = '', id = '', levelName] = LIST_CLASS.exec(paragraph.className) ?? []
    const list = lists.get(id)
    if (list === undefined) continue
    const own = Number(levelName) || 0
    paragraph.classList.replace(className, `docx-num-${id}-${own}`)

    const { abstractId = '', overrides } = list
    const levels = definitions.get(abstractId) ?? []
    const count = counts.get(abstractId) ?? []
    counts.set(abstractId, count)
    const startOf = (level: number) =>
      overrides.find((each) => each.level === level)?.start ??
      Number(levels.find((each) => each.level === level)?.start ?? 1)

    if (!begun.has(id)) for (const { level, start } of overrides) if (start !== undefined) count[level] = undefined
    begun.add(id)
    count[own] = (count[own] ?? startOf(own) - 1) + 1
    for (const { level, restart = level } of levels) if (level > own && own < restart) count[level] = undefined

    // The stylesheet adds one for the paragraph itself.
    const values = Array.from(
      { length: own + 1 },
      (_, level) => (count[level] ?? startOf(level)) - (level === own ? 1 : 0),
    )
    paragraph.style.counterReset = values.map((value, level) => `docx-num-${id}-${level} ${value}`).join(' ')
  }
}

const NUMBER_WIDTH = 'display: inline-block; min-width: var(--hanging, 0); padding-right: 0.4em; text-indent: 0'

/** Lets numbers look like the text after them, and the text begin where the lines below it do. */
export function alignNumbers(css: string): string {
  return css
    .replace(/(p\.docx-num-\d+-\w+):before/g, '$1 > .number:before')
    .replaceAll('\\9";', `"; ${NUMBER_WIDTH}; box-sizing: border-box;`)
    .replace(/text-indent: (-?)([\d.]+pt);/g, (rule, minus, width) => `${rule} --hanging: ${minus && width};`)
}

/** Writes each part of a number such as "2.a" in the style of its own level. The renderer uses that of the last. */
export function keepNumberStyles(css: string): string {
  const styles = new Map([...css.matchAll(LEVEL_RULE)].map(([, counter, style]) => [counter, style]))
  return css.replace(LEVEL_COUNTER, (_, counter, style) => `counter(${counter}, ${styles.get(counter) ?? style})`)
}

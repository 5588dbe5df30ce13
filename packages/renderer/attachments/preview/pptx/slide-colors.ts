import { child, childrenOf, descendants, numberOf } from './xml-parts'

/** Returns the CSS colour that an element holds as its child. */
export type ColorReader = (holder: Element | undefined) => string | undefined

const FULL = 100_000

/** The master maps roles such as "tx1" to the colours of its theme. */
export function createColorReader(master: Element | undefined, theme: Element | undefined): ColorReader {
  const [scheme] = descendants(theme, 'clrScheme')
  const roles = child(master, 'clrMap')

  function baseOf(color: Element | undefined): string | undefined {
    const hex = color?.getAttribute('lastClr') ?? color?.getAttribute('val') ?? ''
    return /^[\da-f]{6}$/i.test(hex) ? `#${hex}` : undefined
  }

  return (holder) => {
    const color = childrenOf(holder).find(({ localName }) => localName.endsWith('Clr'))
    const role = color?.localName === 'schemeClr' ? (color.getAttribute('val') ?? '') : undefined
    const base = baseOf(role === undefined ? color : childrenOf(child(scheme, roles?.getAttribute(role) ?? role))[0])
    if (base === undefined) return undefined
    const share = (name: string, fallback: number) => (numberOf(child(color, name), 'val') ?? fallback) / FULL
    const lightness = `calc(l * ${share('lumMod', FULL)} + ${share('lumOff', 0) * 100})`
    return `hsl(from ${base} h s ${lightness} / ${share('alpha', FULL)})`
  }
}

/** The fill that a set of properties names. A gradient is shown as its first colour. */
export function readFill(properties: Element | undefined, readColor: ColorReader): string | undefined {
  if (child(properties, 'noFill') !== undefined) return 'transparent'
  return readColor(child(properties, 'solidFill') ?? child(properties, 'gradFill', 'gsLst', 'gs'))
}

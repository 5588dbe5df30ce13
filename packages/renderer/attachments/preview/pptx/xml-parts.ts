import { strFromU8 } from 'fflate'

export type ReadEntry = (path: string) => Uint8Array | undefined

export interface Relationship {
  readonly type: string
  /** From the root of the archive. */
  readonly path: string
}

/** An XML file of the archive with the files that it refers to. */
export interface XmlPart {
  readonly root: Element
  readonly relationships: ReadonlyMap<string, Relationship>
}

const MAX_PART_BYTES = 4 * 1024 * 1024
/** A slide takes some thousand. Its shapes look things up in its layout, so a crafted pair could take billions. */
const MAX_VISITS = 1_000_000

type Node = Element | undefined

let visitsLeft = Number.POSITIVE_INFINITY

/** Runs `read`, and makes it throw when it looks at too many elements. */
export function withVisitLimit<Result>(read: () => Result): Result {
  visitsLeft = MAX_VISITS
  try {
    return read()
  } finally {
    visitsLeft = Number.POSITIVE_INFINITY
  }
}

function visit(elements: HTMLCollection | undefined): Element[] {
  visitsLeft -= 1 + (elements?.length ?? 0)
  if (visitsLeft < 0) throw new Error('A slide is too large')
  return [...(elements ?? [])]
}

/** Follows a path of child elements. Namespace prefixes are ignored throughout. */
export function child(node: Node, ...path: string[]): Node {
  return path.reduce((parent, name) => childrenOf(parent, name)[0], node)
}

export function childrenOf(node: Node, name?: string): Element[] {
  return visit(node?.children).filter(({ localName }) => name === undefined || localName === name)
}

export function descendants(node: Node, name: string): Element[] {
  return visit(node?.getElementsByTagNameNS('*', name))
}

export function numberOf(node: Node, attribute: string): number | undefined {
  const value = Number(node?.getAttribute(attribute) ?? Number.NaN)
  return Number.isFinite(value) ? value : undefined
}

export function relationshipsPathOf(path: string): string {
  return path.replace(/[^/]+$/, (name) => `_rels/${name}.rels`)
}

export function readXmlPart(read: ReadEntry, path: string): XmlPart | undefined {
  const root = parseXml(read(path))
  if (root === undefined) return undefined
  const relationships = descendants(parseXml(read(relationshipsPathOf(path))), 'Relationship')
    .filter((entry) => entry.getAttribute('TargetMode') !== 'External')
    .map((entry): [string, Relationship] => [
      entry.getAttribute('Id') ?? '',
      {
        type: entry.getAttribute('Type')?.split('/').at(-1) ?? '',
        path: resolvePath(path, entry.getAttribute('Target') ?? ''),
      },
    ])
  return { root, relationships: new Map(relationships) }
}

function parseXml(bytes: Uint8Array | undefined): Node {
  if (bytes === undefined) return undefined
  if (bytes.length > MAX_PART_BYTES) throw new Error('A part of the presentation is too large')
  const xml = new DOMParser().parseFromString(strFromU8(bytes), 'application/xml')
  if (xml.querySelector('parsererror') !== null) throw new Error('Invalid PPTX presentation')
  return xml.documentElement
}

function resolvePath(from: string, target: string): string {
  const folders = target.startsWith('/') ? [] : from.split('/').slice(0, -1)
  for (const name of target.split('/')) {
    if (name === '..') folders.pop()
    else if (name !== '.' && name !== '') folders.push(name)
  }
  return folders.join('/')
}

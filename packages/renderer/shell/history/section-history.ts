import { isPathWithin } from '../route-targets'

/** The workspace's top-level sections, each named by its root path. */
export const SECTIONS = ['/ai', '/boards', '/calendar', '/published', '/voice-keyboard'] as const

export type Section = (typeof SECTIONS)[number]

/** The history entry at which the user last was in a section. The id is the Navigation API's, where there is one. */
export interface SectionAnchor {
  readonly index: number
  readonly entryId: string | null
}

export type SectionAnchors = Readonly<Partial<Record<Section, SectionAnchor | null>>>

export interface NavigationEntries {
  readonly currentIndex: number
  readonly currentEntryId: string
  readonly currentUrl: string | null
  readonly entries: readonly NavigationEntry[]
}

interface NavigationEntry {
  readonly index: number
  readonly id: string
  readonly url: string | null
}

export interface NavigationApi {
  readonly currentEntry: NavigationEntry | null
  entries(): readonly NavigationEntry[]
}

export function sectionOfPath(pathname: string): Section | undefined {
  return SECTIONS.find((section) => isPathWithin(pathname, section))
}

export function readNavigationEntries(navigation: NavigationApi | undefined): NavigationEntries | null {
  const isUsable = ({ index, id }: NavigationEntry) => Number.isFinite(index) && id !== ''
  const current = navigation?.currentEntry
  if (!navigation || !current || !isUsable(current)) return null
  try {
    const entries = navigation.entries().filter(isUsable)
    return {
      currentIndex: current.index,
      currentEntryId: current.id,
      currentUrl: current.url,
      entries: entries.map(({ index, id, url }) => ({ index, id, url })),
    }
  } catch {
    return null
  }
}

/** Anchors the section of the current entry there, and drops the anchors whose entries were overwritten or cut off. */
export function moveAnchors(
  anchors: SectionAnchors,
  current: SectionAnchor & { readonly pathname: string; readonly isNewEntry: boolean },
): SectionAnchors {
  const { index, entryId, pathname, isNewEntry } = current
  const here = sectionOfPath(pathname)
  function anchorOf(section: Section): SectionAnchor | null {
    if (section === here) return { index, entryId }
    const anchor = anchors[section] ?? null
    // An anchor with an id is checked against the live entries when it is used.
    if (anchor === null || anchor.entryId !== null) return anchor
    return anchor.index === index || (isNewEntry && anchor.index > index) ? null : anchor
  }
  return Object.fromEntries(SECTIONS.map((section) => [section, anchorOf(section)]))
}

interface SectionMoveInput {
  readonly anchors: SectionAnchors
  readonly target: Section
  readonly currentIndex: number
  readonly maxIndex?: number
  readonly historyLength?: number | null
  readonly liveHistory?: NavigationEntries | null
}

export type SectionMove = { kind: 'open'; replace: boolean } | { kind: 'jump'; delta: number }

/** Goes back or forward to where the user last was in a section while that entry is reachable, and opens it otherwise. */
export function resolveSectionHistoryMove(input: SectionMoveInput): SectionMove {
  const { anchors, target, currentIndex, maxIndex = currentIndex, historyLength, liveHistory } = input
  const open: SectionMove = { kind: 'open', replace: currentIndex === 0 }
  const anchor = anchors[target]
  if (!anchor) return open

  if (liveHistory) {
    const entry = liveHistory.entries.find(({ id }) => id === anchor.entryId)
    return entry === undefined ? open : { kind: 'jump', delta: entry.index - liveHistory.currentIndex }
  }

  const delta = anchor.index - currentIndex
  if (delta === 0) return { kind: 'open', replace: false }
  // The browser drops its oldest entries.
  const distance = Math.max(Math.max(maxIndex, currentIndex) - anchor.index, Math.abs(delta))
  return historyLength && distance >= historyLength ? open : { kind: 'jump', delta }
}

import type { TopicBuckets } from '#renderer/data/folders/topic-classification'
import type { Topic } from '#shared/backend-api/topics'

/** A move to another section shifts the rows, which can put the old section under the pointer again. */
const ANTI_OSCILLATION_MS = 200

export type TopicSections = TopicBuckets
export type SectionName = keyof TopicSections

export interface TopicDragOverState {
  readonly sections: TopicSections
  readonly lastCrossSectionMove: {
    activeId: string
    fromSection: SectionName
    toSection: SectionName
    atMs: number
  } | null
}

export interface TopicDragOverEvent {
  readonly activeId: string
  /** A topic's id, or a section's name for the drop zone of an empty section. */
  readonly overId: string
  readonly insertBefore: boolean
  readonly nowMs: number
}

const SECTION_NAMES: readonly SectionName[] = ['normalPinnedIds', 'normalFolderIds', 'smartPinnedIds', 'smartTopicIds']

const holdsFolders = (section: SectionName) => section === 'normalPinnedIds' || section === 'normalFolderIds'
const holdsPinned = (section: SectionName) => section === 'normalPinnedIds' || section === 'smartPinnedIds'

export function findSection(sections: TopicSections, id: string): SectionName | undefined {
  return SECTION_NAMES.find((name) => name === id || sections[name].includes(id))
}

export function areSectionsEqual(a: TopicSections, b: TopicSections): boolean {
  return SECTION_NAMES.every((name) => a[name].join() === b[name].join())
}

/** Returns the same state when nothing changes. A folder never becomes a smart topic, nor the reverse. */
export function applyTopicDragOver(
  state: TopicDragOverState | undefined,
  base: TopicSections,
  { activeId, overId, insertBefore, nowMs }: TopicDragOverEvent,
): TopicDragOverState | undefined {
  const working = state?.sections ?? base
  const fromSection = findSection(working, activeId)
  const toSection = findSection(working, overId)
  if (activeId === overId || !fromSection || !toSection || holdsFolders(fromSection) !== holdsFolders(toSection))
    return state

  const others = (name: SectionName) => working[name].filter((id) => id !== activeId)
  const position = Math.max(0, others(toSection).indexOf(overId) + (insertBefore ? 0 : 1))
  const sections = {
    ...working,
    [fromSection]: others(fromSection),
    [toSection]: others(toSection).toSpliced(position, 0, activeId),
  }
  if (areSectionsEqual(sections, working)) return state

  const last = state?.lastCrossSectionMove ?? null
  if (fromSection === toSection) return { sections, lastCrossSectionMove: last }
  const isReversal = last?.activeId === activeId && last.fromSection === toSection && last.toSection === fromSection
  if (isReversal && nowMs - last.atMs < ANTI_OSCILLATION_MS) return state
  return { sections, lastCrossSectionMove: { activeId, fromSection, toSection, atMs: nowMs } }
}

/** The topics in the order of the sections and pinned as these say. Topics that were added meanwhile come last. */
export function orderBySections(topics: readonly Topic[], sections: TopicSections): Topic[] {
  const rest = new Map(topics.map((topic) => [topic.id, topic]))
  const ordered = SECTION_NAMES.flatMap((name) =>
    sections[name].flatMap((id) => {
      const topic = rest.get(id)
      rest.delete(id)
      return topic === undefined ? [] : { ...topic, isPinned: holdsPinned(name) }
    }),
  )
  return [...ordered, ...rest.values()]
}

import { closestCenter, DndContext, type DragOverEvent, DragOverlay } from '@dnd-kit/core'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import { splitTopicsBySection } from '#renderer/data/folders/topic-classification'
import { topicListQuery } from '#renderer/data/folders/topic-repository'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import * as m from '#renderer/messages/library'
import { useShowTopics } from '../favorites/use-favorite-sidebar-entries'
import { useLibraryActions } from '../library-actions'
import { useRowSorting } from '../row-sorting'
import { SidebarLoadFailure, SidebarSectionSkeleton } from '../sidebar-section'
import { applyTopicDragOver, areSectionsEqual, findSection, type TopicDragOverState } from './topic-drag-over'
import { TopicDragPreview } from './topic-row'
import { TopicSectionsLayout } from './topic-sections-layout'

/** The folders and smart topics. Dragging one reorders it, and pins or unpins it when it changes its section. */
export function TopicSections({ token }: { token: string }) {
  const { arrange } = useLibraryActions()
  const list = topicListQuery(token)
  const { data, isPending, refetch } = useQuery(list)
  const topics = useWithPendingChanges(list.queryKey, data)
  const showTopics = useShowTopics(token)
  const base = useMemo(() => splitTopicsBySection(topics ?? []), [topics])
  const topicMap = useMemo(() => new Map(topics?.map((topic) => [topic.id, topic])), [topics])
  const [draggedId, setDraggedId] = useState('')
  const [dragState, setDragState] = useState<TopicDragOverState>()
  const sorting = useRowSorting(
    (id) => topicMap.get(String(id))?.name ?? (/Pinned/.test(`${id}`) ? m.libraryPinned() : ''),
  )
  const sections = dragState?.sections ?? base
  const dragged = topicMap.get(draggedId)

  function moveTo({ active, over }: DragOverEvent): TopicDragOverState | undefined {
    if (over === null) return dragState
    const [activeId, overId] = [String(active.id), String(over.id)]
    const list = sections[findSection(sections, overId) ?? 'normalFolderIds']
    const insertBefore = list.includes(activeId)
      ? list.indexOf(activeId) > list.indexOf(overId)
      : (active.rect.current.translated?.top ?? 0) <= over.rect.top
    return applyTopicDragOver(dragState, base, { activeId, overId, insertBefore, nowMs: performance.now() })
  }

  // Within a list the rows only appear to move until the drop. A drop zone would vanish under the pointer if it filled.
  function onDragOver(event: DragOverEvent): void {
    const overId = String(event.over?.id)
    if (topicMap.has(overId) && findSection(sections, overId) !== findSection(sections, draggedId))
      setDragState(moveTo(event))
  }

  function endDrag(): void {
    setDraggedId('')
    setDragState(undefined)
  }

  function onDragEnd(event: DragOverEvent): void {
    const result = moveTo(event)?.sections
    if (result !== undefined && !areSectionsEqual(result, base)) void arrange(result)
    endDrag()
  }

  if (topics === undefined)
    return isPending ? (
      <SidebarSectionSkeleton />
    ) : (
      <SidebarLoadFailure text={m.libraryFoldersFailed()} onRetry={refetch} />
    )
  return (
    <DndContext
      {...sorting}
      collisionDetection={closestCenter}
      onDragStart={({ active }) => setDraggedId(String(active.id))}
      onDragOver={onDragOver}
      onDragEnd={onDragEnd}
      onDragCancel={endDrag}
    >
      <TopicSectionsLayout {...{ sections, topicMap, showTopics }} draggedType={dragged?.type} />
      {createPortal(
        <DragOverlay dropAnimation={null}>{dragged && <TopicDragPreview topic={dragged} />}</DragOverlay>,
        document.body,
      )}
    </DndContext>
  )
}

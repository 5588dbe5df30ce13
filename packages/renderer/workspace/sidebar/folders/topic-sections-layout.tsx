import { useDroppable } from '@dnd-kit/core'
import { SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable'
import { InterfaceIconPlus } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/library'
import { useTopicDialog } from '#renderer/notes/folders/dialog/topic-dialog-provider'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { Topic, TopicType } from '#shared/backend-api/topics'
import { SectionActionButton, SidebarDropTarget, SidebarSection } from '../sidebar-section'
import type { SectionName, TopicSections } from './topic-drag-over'
import { SortableTopicItem } from './topic-row'

const GROUPS = {
  normal: {
    id: 'library-folders',
    pinned: 'normalPinnedIds',
    regular: 'normalFolderIds',
    title: m.libraryFolders,
    createLabel: m.libraryNewFolder,
    emptyLabel: m.libraryNoFolders,
  },
  smart: {
    id: 'library-topics',
    pinned: 'smartPinnedIds',
    regular: 'smartTopicIds',
    title: m.libraryTopics,
    createLabel: m.libraryNewTopic,
    emptyLabel: m.libraryNoTopics,
  },
} as const

interface LayoutProps {
  sections: TopicSections
  topicMap: ReadonlyMap<string, Topic>
  draggedType: TopicType | undefined
}

/** Pinned folders and topics, then the other folders, then the other smart topics. */
export function TopicSectionsLayout({ showTopics, ...props }: LayoutProps & { showTopics: boolean }) {
  const types: readonly TopicType[] = showTopics ? ['normal', 'smart'] : ['normal']
  return (
    <>
      {types.some((type) => props.sections[GROUPS[type].pinned].length > 0) && (
        <SidebarSection id="library-pinned" title={m.libraryPinned()}>
          {types.map((type) => (
            <TopicList key={type} {...props} name={GROUPS[type].pinned} />
          ))}
        </SidebarSection>
      )}
      {types.map((type) => (
        <TopicGroupSection key={type} {...props} type={type} />
      ))}
    </>
  )
}

function TopicGroupSection({ type, ...props }: LayoutProps & { type: TopicType }) {
  const { id, pinned, regular, title, createLabel, emptyLabel } = GROUPS[type]
  const { openCreateDialog } = useTopicDialog()
  const hasPinned = props.sections[pinned].length > 0
  const hasRegular = props.sections[regular].length > 0
  const isDragged = props.draggedType === type
  const action = (
    <SectionActionButton
      icon={<InterfaceIconPlus className="size-3.5" />}
      label={createLabel()}
      onClick={() => openCreateDialog(type)}
    />
  )
  return (
    <div className="relative">
      {/* In the gap above the header, so that the rows do not shift under the pointer when a drag begins. */}
      {isDragged && !hasPinned && <DropZone name={pinned} className="absolute -top-2.5" />}
      <SidebarSection id={id} title={title()} action={action}>
        <TopicList {...props} name={regular} />
        {isDragged && !hasRegular && <DropZone name={regular} />}
        {!hasPinned && !hasRegular && (
          <SidebarDropTarget label={emptyLabel()} isOver={false} className="min-h-8 justify-items-start ps-1.5" />
        )}
      </SidebarSection>
    </div>
  )
}

function TopicList({ name, sections, topicMap, draggedType }: LayoutProps & { name: SectionName }) {
  return (
    <SortableContext id={name} items={sections[name]} strategy={verticalListSortingStrategy}>
      {sections[name].map((id) => {
        const topic = topicMap.get(id)
        return (
          topic && <SortableTopicItem key={id} topic={topic} takesDrops={(draggedType ?? topic.type) === topic.type} />
        )
      })}
    </SortableContext>
  )
}

/** Stands for a list that has no rows to drop a topic beside. */
function DropZone({ name, className }: { name: SectionName; className?: string }) {
  const { setNodeRef, isOver } = useDroppable({ id: name })
  return (
    <SidebarDropTarget
      ref={setNodeRef}
      label=""
      isOver={isOver}
      className={joinClassNames('h-2 rounded-xs', className)}
    />
  )
}

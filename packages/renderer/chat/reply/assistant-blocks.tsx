import { lazy, memo, Suspense, useMemo } from 'react'
import { assertNever } from '#shared/state/assert-never'
import { ActionCard } from '../cards/action-card'
import { ReplyFileCard } from '../cards/file-cards'
import { TodoCard } from '../cards/todo-card'
import type { AgentBlock, AssistantPart } from '../engine/agent-blocks'
import type { Source } from '../engine/agent-stream-events'
import { AssistantTextView, CitedSources } from './assistant-text-view'
import { ReplyImageGallery } from './chat-image'
import { groupTimelineNodes } from './group-timeline-nodes'
import { AssistantToolTimeline } from './tool-timeline'

const ImageGeneratingPlaceholder = lazy(() => import('./image-generating-placeholder'))

interface AssistantBlocksProps {
  readonly blocks: readonly AgentBlock[]
  readonly sources: readonly Source[]
  readonly messageRenderKey: string
  readonly streamingComplete: boolean
  /** Text that was on screen before appears at once. */
  readonly isReplaying: boolean
}

export function AssistantBlocks({
  blocks,
  sources,
  messageRenderKey,
  streamingComplete,
  isReplaying,
}: AssistantBlocksProps) {
  const nodes = useMemo(() => groupTimelineNodes(blocks), [blocks])
  return (
    <CitedSources value={sources}>
      <div className="flex min-w-0 flex-col gap-3 empty:hidden">
        {nodes.map((node) => {
          const isGrowing = !streamingComplete && node === nodes.at(-1)
          if (node.kind === 'text')
            return <AssistantParts key={node.key} parts={node.block.parts} streaming={isGrowing && !isReplaying} />
          if (node.kind === 'timeline') {
            return (
              <AssistantToolTimeline
                key={node.key}
                blocks={node.blocks}
                timelineId={`${messageRenderKey}:${node.key}`}
                streamingComplete={!isGrowing}
              />
            )
          }
          return (
            <Suspense key={node.key} fallback={<div className="aspect-video max-w-130 rounded-[12px] bg-muted" />}>
              <ImageGeneratingPlaceholder />
            </Suspense>
          )
        })}
      </div>
    </CitedSources>
  )
}

const AssistantParts = memo(function AssistantParts({
  parts,
  streaming,
}: {
  parts: readonly AssistantPart[]
  streaming: boolean
}) {
  return (
    <div
      data-slot="agent-assistant-parts"
      data-image-preview-source=""
      tabIndex={-1}
      className="flex flex-col gap-4 outline-none"
    >
      {parts.map((part, index) => (
        <AssistantPartView
          key={assistantPartKey(part, index)}
          part={part}
          streaming={streaming && index === parts.length - 1}
        />
      ))}
    </div>
  )
})

/** Parts are only ever appended, so their position identifies them. */
function assistantPartKey(part: AssistantPart, index: number): string {
  return `${part.kind}:${index}`
}

const AssistantPartView = memo(function AssistantPartView({
  part,
  streaming,
}: {
  part: AssistantPart
  streaming: boolean
}) {
  switch (part.kind) {
    case 'text':
      return <AssistantTextView markdown={part.markdown} streaming={streaming} />
    case 'action.note':
    case 'action.chat':
    case 'action.web':
    case 'action.schedule':
      return <ActionCard part={part} />
    case 'action.file':
      return <ReplyFileCard part={part} />
    case 'action.todo':
      return <TodoCard part={part} />
    case 'action.image':
      return <ReplyImageGallery images={part.images} />
    default:
      return assertNever(part)
  }
})

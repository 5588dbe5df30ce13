import { AnimatePresence } from 'motion/react'
import { useMemo } from 'react'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import type { AgentBlock } from '../engine/agent-blocks'
import { AssistantParts } from './assistant-parts'
import { CitedSources } from './assistant-text-view'
import { groupTimelineNodes } from './group-timeline-nodes'
import { ImageGeneratingPlaceholder } from './image-generating-placeholder'
import { AssistantToolTimeline } from './tool-timeline'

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
      <div className="relative flex min-w-0 flex-col gap-3 empty:hidden">
        <AnimatePresence mode="popLayout" presenceAffectsLayout={false}>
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
            return <ImageGeneratingPlaceholder key={node.key} />
          })}
        </AnimatePresence>
      </div>
    </CitedSources>
  )
}

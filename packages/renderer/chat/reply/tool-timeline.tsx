import { type ReactNode, useState } from 'react'
import { ControlIconCheck, ControlIconChevronRight } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/chat'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Spinner } from '#renderer/ui/spinner'
import type { TimelineBlock, ToolBlock } from '../engine/agent-blocks'
import { SourceList } from '../sources/source-list'
import { StreamingFileCard } from './streaming-file-card'
import { toolKindIcon } from './tool-kind-icon'
import { ToolResultButton } from './tool-result'

const ENTER_DELAY_SECONDS = 0.04
const MAX_DELAYED_STEPS = 6

/** The timelines that the user has unfolded, for the life of the page. */
const expandedTimelines = new Set<string>()

interface Step {
  readonly icon: ReactNode
  readonly title: string
  readonly isLoading?: boolean
  readonly body?: ReactNode
}

interface AssistantToolTimelineProps {
  readonly blocks: readonly TimelineBlock[]
  readonly timelineId: string
  readonly streamingComplete: boolean
}

/** A run of tool steps: listed while it runs, folded under its summary afterwards. */
export function AssistantToolTimeline({ blocks, timelineId, streamingComplete }: AssistantToolTimelineProps) {
  const [isExpanded, setExpanded] = useState(() => expandedTimelines.has(timelineId))
  const summary = blocks.findLast((block) => block.kind === 'tool-summary')
  const steps = blocks.flatMap((block): Step | [] => {
    if (block.kind === 'tool') return toolBlockToStep(block)
    return block.kind === 'orphan-sources'
      ? { icon: toolKindIcon('search'), title: m.chatSources(), body: <SourceList sources={block.sources} /> }
      : []
  })

  if (!streamingComplete && summary === undefined) {
    return (
      <div className="flex items-start gap-3">
        <Spinner className="my-px size-5.5 text-brand" />
        <StepList steps={steps} />
      </div>
    )
  }

  function changeExpanded(expanded: boolean): void {
    if (expanded) expandedTimelines.add(timelineId)
    else expandedTimelines.delete(timelineId)
    setExpanded(expanded)
  }

  const label = summary?.content.trim() || (steps.length === 1 ? steps[0]?.title : m.chatSteps({ count: steps.length }))
  return (
    <Collapsible open={isExpanded} onOpenChange={changeExpanded}>
      <FoldTrigger>
        <span className="text-row font-medium">{label}</span>
      </FoldTrigger>
      <CollapsibleContent>
        <div className="flex pt-3">
          <StepList steps={[...steps, { icon: <ControlIconCheck />, title: m.chatStepsDone() }]} />
        </div>
      </CollapsibleContent>
    </Collapsible>
  )
}

function toolBlockToStep({ tool, streamingFile, sources, result }: ToolBlock): Step {
  const body = streamingFile ? (
    <StreamingFileCard {...streamingFile} />
  ) : sources?.length ? (
    <SourceList sources={sources} />
  ) : (
    result && <ToolResultButton result={result} />
  )
  return {
    icon: toolKindIcon(tool.icon),
    title: tool.content.trim() || tool.name.replaceAll('_', ' '),
    isLoading: streamingFile?.status === 'streaming',
    body,
  }
}

function StepList({ steps }: { steps: readonly Step[] }) {
  return (
    <ol className="flex min-w-0 flex-1 flex-col gap-4">
      {steps.map((step, index) => (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: steps are only appended, and a step gets its call id after it has appeared
          key={index}
          style={{ animationDelay: `${Math.min(index, MAX_DELAYED_STEPS) * ENTER_DELAY_SECONDS}s` }}
          className="ai-step-enter relative flex gap-3 not-last:before:absolute before:top-6 before:-bottom-4 before:left-3 before:w-px before:bg-border last:before:hidden"
        >
          <span className="grid size-6 shrink-0 place-items-center text-muted-foreground [&_svg]:size-5">
            {step.icon}
          </span>
          <ToolStepRow {...step} />
        </li>
      ))}
    </ol>
  )
}

function ToolStepRow({ title, isLoading, body }: Step) {
  if (!body) return <p className="truncate text-sm/6 text-muted-foreground">{title}</p>
  return (
    <Collapsible defaultOpen className="min-w-0 flex-1">
      <FoldTrigger isLoading={isLoading}>{title}</FoldTrigger>
      <CollapsibleContent keepMounted>
        <div className="pt-2">{body}</div>
      </CollapsibleContent>
    </Collapsible>
  )
}

function FoldTrigger({ isLoading, children }: { isLoading?: boolean; children: ReactNode }) {
  return (
    <CollapsibleTrigger className="group/fold flex max-w-full items-center gap-1 text-sm/6 text-muted-foreground -outline-offset-2! hover:text-foreground">
      <span className={joinClassNames('truncate', isLoading && 'ai-tool-shimmer')}>{children}</span>
      <ControlIconChevronRight className="size-4 shrink-0 transition-[rotate] duration-panel group-aria-expanded/fold:rotate-90" />
    </CollapsibleTrigger>
  )
}

import { PreviewCard } from '@base-ui/react/preview-card'
import { AnimatePresence, motion, type Variants } from 'motion/react'
import { useId, useState, useSyncExternalStore } from 'react'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { InterfaceIconChevronLeft, InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { POPUP_MOTION, POPUP_SURFACE } from '#renderer/ui/popup-look'
import { formatChatTime } from '../messages/format-chat-time'
import { SourceIcon, SourceOpener, TagRow } from './source-parts'
import { brandOf, hostOf, sourceTargetOf } from './source-view'

const TYPE_LABELS = { web: m.chatSourceWeb, note: m.chatSourceNote, chat: m.chatSourceChat }

/** Only one preview is open at a time. */
const openPopoverId = createExternalStore<string | null>(null)

function useExclusivePopover() {
  const id = useId()
  return {
    open: useSyncExternalStore(openPopoverId.subscribe, () => openPopoverId.get() === id),
    onOpenChange(open: boolean): void {
      if (open || openPopoverId.get() === id) openPopoverId.set(open ? id : null)
    },
  }
}

/** One pill for each type of source, in the order in which the types first appear. */
export function SourcePills({ sources }: { sources: readonly Source[] }) {
  return sources
    .filter((source, index) => sources.findIndex(({ sourceType }) => sourceType === source.sourceType) === index)
    .map((first) => (
      <SourcePill
        key={first.sourceType}
        first={first}
        group={sources.filter(({ sourceType }) => sourceType === first.sourceType)}
      />
    ))
}

function SourcePill({ first, group }: { first: Source; group: readonly Source[] }) {
  const popover = useExclusivePopover()
  const pill = <SourceOpener source={first} className="citation-pill" onClick={() => popover.onOpenChange(false)} />
  return (
    <PreviewCard.Root {...popover}>
      <PreviewCard.Trigger delay={120} closeDelay={240} render={pill}>
        <SourceIcon source={first} size={12} />
        <span className="truncate">
          {(first.sourceType === 'web' && brandOf(first.url)) || TYPE_LABELS[first.sourceType]()}
        </span>
        {group.length > 1 && <span className="text-subtle-foreground">{`+${group.length - 1}`}</span>}
      </PreviewCard.Trigger>
      <PreviewCard.Portal>
        <PreviewCard.Positioner side="top" sideOffset={6} collisionPadding={12} className="isolate z-overlay">
          <PreviewCard.Popup
            data-slot="source-preview"
            className={joinClassNames(POPUP_SURFACE, POPUP_MOTION, 'w-80 overflow-hidden p-3')}
          >
            <SourcePreviewCarousel sources={group} />
          </PreviewCard.Popup>
        </PreviewCard.Positioner>
      </PreviewCard.Portal>
    </PreviewCard.Root>
  )
}

/** The offset is where the new view comes from. The old one leaves to the other side. */
const SLIDE = {
  before: (offset: number) => ({ opacity: 0, x: offset }),
  shown: { opacity: 1, x: 0 },
  after: (offset: number) => ({ opacity: 0, x: -offset }),
} satisfies Variants

function SourcePreviewCarousel({ sources }: { sources: readonly Source[] }) {
  const [step, setStep] = useState({ index: 0, direction: 0 })
  const distance = usePrefersReducedMotion() ? 0 : 12
  const index = Math.min(step.index, sources.length - 1)
  const source = sources[index]
  if (source === undefined) return null
  const move = (direction: number) => () => setStep({ index: index + direction, direction })
  const offset = step.direction * distance

  return (
    <div role={sources.length === 1 && sourceTargetOf(source) === undefined ? 'tooltip' : undefined}>
      <AnimatePresence mode="popLayout" initial={false} custom={offset}>
        <motion.div
          key={index}
          custom={offset}
          variants={SLIDE}
          initial="before"
          animate="shown"
          exit="after"
          transition={{ duration: 0.18 }}
        >
          <SourceOpener source={source} aria-label={source.title} className="flex w-full flex-col gap-2 rounded-xs">
            {source.sourceType === 'web' ? (
              <WebSourcePreview source={source} />
            ) : (
              <ContentSourcePreview source={source} />
            )}
          </SourceOpener>
        </motion.div>
      </AnimatePresence>
      {sources.length > 1 && (
        <div className="mt-2 -mb-1 flex items-center justify-end gap-1 text-xs text-muted-foreground tabular-nums">
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={m.chatPrevious()}
            disabled={index === 0}
            onClick={move(-1)}
          >
            <InterfaceIconChevronLeft className="size-4.5" />
          </Button>
          {`${index + 1}/${sources.length}`}
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={m.chatNext()}
            disabled={index === sources.length - 1}
            onClick={move(1)}
          >
            <InterfaceIconChevronRight className="size-4.5" />
          </Button>
        </div>
      )}
    </div>
  )
}

function WebSourcePreview({ source }: { source: Source }) {
  const host = hostOf(source.url)
  return (
    <>
      <span className={joinClassNames('line-clamp-2 text-sm', !source.snippet && 'font-medium')}>
        {source.snippet || source.title}
      </span>
      {host && (
        <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <SourceIcon source={source} size={16} />
          <span className="truncate">{host}</span>
        </span>
      )}
    </>
  )
}

function ContentSourcePreview({ source: { title, snippet, time, tags } }: { source: Source }) {
  return (
    <>
      <span className="line-clamp-2 text-sm font-medium">{title}</span>
      {snippet && <span className="line-clamp-2 text-row text-muted-foreground">{snippet}</span>}
      <TagRow time={formatChatTime(time)} tags={tags} />
    </>
  )
}

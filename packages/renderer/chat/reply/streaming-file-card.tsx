import { type UIEvent, useLayoutEffect, useRef } from 'react'
import { FileTypeIcon } from '#renderer/attachments/preview/file-type-icon'
import * as m from '#renderer/messages/file-preview'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { fileKindOf } from '#shared/files/file-kind'

const FOLLOW_DISTANCE_PX = 32

interface StreamingFileCardProps {
  filename: string
  content: string
  status?: 'streaming' | 'done' | 'error'
  maxHeight?: number
  errorMessage?: string
  className?: string
}

/** A file while a tool is still writing it. */
export function StreamingFileCard(props: StreamingFileCardProps) {
  const { filename, content, status = 'streaming', maxHeight = 200, errorMessage, className } = props
  return (
    <div className={joinClassNames('overflow-hidden rounded-lg border border-border bg-card', className)}>
      <div className="flex h-11 items-center gap-2 px-3">
        <ChatFileGlyph filename={filename} />
        <span data-tip={filename} className="min-w-0 flex-1 truncate text-(length:--chat-content-size,15px)">
          {filename}
        </span>
        {status === 'streaming' && <FileWritingSpinner />}
        {status === 'done' && <span className="text-xs text-muted-foreground">{m.fileWritten()}</span>}
        {status === 'error' && <span className="text-xs text-destructive">{m.fileWriteError()}</span>}
      </div>
      {status === 'error' ? (
        <p className="mx-3 mb-3 rounded-md bg-destructive-tint/10 px-2 py-1.5 text-xs text-destructive">
          {errorMessage || m.fileWriteFailed()}
        </p>
      ) : (
        <FollowingText content={content} maxHeight={maxHeight} />
      )}
    </div>
  )
}

/** Stays at the end of a growing text until the user scrolls away from it. */
function FollowingText({ content, maxHeight }: { content: string; maxHeight: number }) {
  const box = useRef<HTMLPreElement>(null)
  const isFollowing = useRef(true)

  useLayoutEffect(() => {
    if (isFollowing.current && content !== '') box.current?.scrollTo({ top: box.current.scrollHeight })
  }, [content])

  function noteScroll({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent): void {
    isFollowing.current = scrollHeight - scrollTop - clientHeight < FOLLOW_DISTANCE_PX
  }

  return (
    <pre
      ref={box}
      data-selectable="true"
      style={{ maxHeight }}
      className="overflow-y-auto border-t border-border px-3 py-2 font-mono text-[13px] leading-[1.6] wrap-anywhere whitespace-pre-wrap text-muted-foreground"
      onScroll={noteScroll}
    >
      {content}
    </pre>
  )
}

export function ChatFileGlyph({ filename }: { filename: string }) {
  return <FileTypeIcon kind={fileKindOf(filename)} size={24} />
}

export function FileWritingSpinner() {
  return (
    <output aria-label={m.fileWriting()} className="size-4 shrink-0 text-brand">
      <svg aria-hidden="true" viewBox="0 0 16 16" className="[animation-duration:2s]! motion-safe:animate-spin">
        <circle
          cx="8"
          cy="8"
          r="6.5"
          fill="none"
          stroke="currentColor"
          strokeWidth="1.6"
          strokeLinecap="round"
          strokeDasharray="2 3.1"
        />
      </svg>
    </output>
  )
}

import { useId, useLayoutEffect, useRef, useState } from 'react'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { voiceHistoryCollapse, voiceHistoryExpand } from '#renderer/messages/voice-input-history'

interface ExpandableTextProps {
  readonly text: string
  readonly lines: number
  readonly prefix?: string
  /** Names the part of the entry. */
  readonly section: 'selected_text' | 'result' | 'raw_transcript' | 'failed_selected_text'
  readonly className?: string
}

/** A text that shows its first lines, and the rest on demand. */
export function ExpandableText({ text, lines, prefix, section, className = '' }: ExpandableTextProps) {
  const id = useId()
  const paragraph = useRef<HTMLParagraphElement>(null)
  const [isExpanded, setIsExpanded] = useState(false)
  const [overflows, setOverflows] = useState(false)

  useLayoutEffect(() => {
    const element = paragraph.current
    if (element === null || isExpanded) return
    const measure = () => setOverflows(element.scrollHeight - element.clientHeight > 1)
    measure()
    const size = new ResizeObserver(measure)
    size.observe(element)
    return () => size.disconnect()
  }, [isExpanded])

  return (
    <div data-section={section}>
      <p
        ref={paragraph}
        id={id}
        style={isExpanded ? undefined : { WebkitLineClamp: lines }}
        className={`wrap-break-word whitespace-pre-wrap ${isExpanded ? '' : 'line-clamp-1'} ${className}`}
      >
        {prefix && <span className="text-subtle-foreground">{prefix} </span>}
        {text}
      </p>
      {(isExpanded || overflows) && (
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-controls={id}
          onClick={() => setIsExpanded(!isExpanded)}
          className="mt-1 flex items-center gap-0.5 rounded-xs text-xs text-muted-foreground outline-ring hover:text-foreground focus-visible:outline-2"
        >
          {isExpanded ? voiceHistoryCollapse() : voiceHistoryExpand()}
          <InterfaceIconChevronDown
            className={`size-3.5 transition-[rotate] duration-panel motion-reduce:transition-none ${isExpanded ? 'rotate-180' : ''}`}
          />
        </button>
      )}
    </div>
  )
}

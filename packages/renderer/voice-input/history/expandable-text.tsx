import { createContext, useContext, useId, useLayoutEffect, useRef, useState } from 'react'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { voiceHistoryCollapse, voiceHistoryExpand } from '#renderer/messages/voice-input-history'

/** The keys of expanded texts. The list owns them, since a row that is scrolled out of view is unmounted. */
export const ExpandedTextsContext = createContext(new Set<string>())

interface ExpandableTextProps {
  readonly entryId: string
  readonly text: string
  readonly lines: number
  readonly prefix?: string
  /** Names the part of the entry. */
  readonly section: 'selected_text' | 'result' | 'raw_transcript' | 'failed_selected_text'
  readonly className?: string
}

/** A text that shows its first lines, and the rest on demand. */
export function ExpandableText({ entryId, text, lines, prefix, section, className = '' }: ExpandableTextProps) {
  const id = useId()
  const paragraph = useRef<HTMLParagraphElement>(null)
  const expandedTexts = useContext(ExpandedTextsContext)
  const key = `${entryId} ${section}`
  const [isExpanded, setIsExpanded] = useState(expandedTexts.has(key))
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

  function toggle(): void {
    if (isExpanded) expandedTexts.delete(key)
    else expandedTexts.add(key)
    setIsExpanded(!isExpanded)
  }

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
          onClick={toggle}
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

import type { Editor } from '@tiptap/core'
import { useEffect, useState } from 'react'

const MEASURE_INTERVAL_MS = 100
const CARET_MARGIN_PX = 12

interface Span {
  readonly top: number
  readonly bottom: number
}

/** The part of the scrolling element that the window shows and an on-screen keyboard leaves free. */
function measureVisibleSpan(scrollContainer: Element | null): Span {
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {}
  const { top = 0, bottom = Infinity } = scrollContainer?.getBoundingClientRect() ?? {}
  return { top: Math.max(top, offsetTop), bottom: Math.min(bottom, offsetTop + height) }
}

function useVisibleSpan(scrollContainer: Element | null): Span {
  const [span, setSpan] = useState(() => measureVisibleSpan(scrollContainer))
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function measure(): void {
      timer = undefined
      const next = measureVisibleSpan(scrollContainer)
      setSpan((last) => (last.top === next.top && last.bottom === next.bottom ? last : next))
    }
    function schedule(): void {
      timer ??= setTimeout(measure, MEASURE_INTERVAL_MS)
    }
    const listening = new AbortController()
    for (const target of [window, window.visualViewport]) {
      for (const type of ['scroll', 'resize'])
        target?.addEventListener(type, schedule, { capture: true, signal: listening.signal })
    }
    const observer = new ResizeObserver(schedule)
    observer.observe(scrollContainer ?? document.body)
    return () => {
      listening.abort()
      observer.disconnect()
      clearTimeout(timer)
    }
  }, [scrollContainer])
  return span
}

/** How far to scroll down so that the caret is between the top of the span and the overlay at its bottom. */
function caretScrollChange(caret: Span, visible: Span, overlayHeight: number): number {
  const hiddenBelow = caret.bottom - (visible.bottom - overlayHeight)
  if (hiddenBelow > 0) return hiddenBelow + CARET_MARGIN_PX
  return caret.top < visible.top ? caret.top - visible.top - CARET_MARGIN_PX : 0
}

/** When the page itself scrolls, a hidden caret goes to the middle of what is visible. */
function pageScrollChange(caret: Span, visible: Span, overlayHeight: number): number {
  if (caret.bottom <= visible.bottom - overlayHeight) return 0
  return caret.top - visible.top - Math.max((visible.bottom - visible.top) / 2, overlayHeight)
}

interface CursorVisibilityOptions {
  editor: Editor
  overlayHeight: number
  scrollContainer: Element | null
}

/** Keeps the caret out from behind a bar at the bottom. Returns the span at whose bottom that bar belongs. */
export function useCursorVisibility({ editor, overlayHeight, scrollContainer }: CursorVisibilityOptions): Span {
  const visible = useVisibleSpan(scrollContainer)
  useEffect(() => {
    let frame = 0
    function reveal(): void {
      if (editor.isDestroyed || !editor.view.hasFocus()) return
      const caret = editor.view.coordsAtPos(editor.state.selection.head)
      const top = (scrollContainer ? caretScrollChange : pageScrollChange)(caret, visible, overlayHeight)
      const scroller = scrollContainer ?? window
      if (top !== 0) scroller.scrollBy({ top, behavior: 'smooth' })
    }
    function schedule(): void {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(reveal)
    }
    schedule()
    editor.on('selectionUpdate', schedule).on('update', schedule)
    return () => {
      cancelAnimationFrame(frame)
      editor.off('selectionUpdate', schedule).off('update', schedule)
    }
  }, [editor, overlayHeight, scrollContainer, visible])
  return visible
}

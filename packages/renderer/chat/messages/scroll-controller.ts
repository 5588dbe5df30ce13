const END_TOLERANCE_PX = 4
const JUMP_BUTTON_DISTANCE_PX = 48
const PIN_MARGIN_PX = 16
const SETTLING_FRAMES = 4

/** The class of a question's element. */
export const QUESTION_ROW = 'question-row'

/** "anchor" follows a growing reply only until its question has reached the top. */
type Mode = { readonly kind: 'follow' | 'free' } | { readonly kind: 'anchor'; readonly messageKey: string }

/** The jump buttons that are of use at a scroll position, and the question whose turn is being read there. */
export interface ScrollPlace {
  readonly offersStart: boolean
  readonly offersEnd: boolean
  readonly questionKey?: string
}

export type ScrollController = ReturnType<typeof createScrollController>

/** Keeps a conversation's scroll position. Once the user has scrolled, it moves nothing until they return to the end. */
export function createScrollController(
  viewport: HTMLElement,
  content: HTMLElement,
  onPlace: (place: ScrollPlace) => void,
) {
  let mode: Mode = { kind: 'follow' }
  let lastTop = 0
  let lastFromEnd = 0
  let lastMaxTop = 0
  let isHeadingUp = false
  const rows = content.getElementsByClassName(QUESTION_ROW)

  const maxTop = () => viewport.scrollHeight - viewport.clientHeight
  const findMessage = (key: string) => content.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(key)}"]`)

  function scrollTo(top: number): void {
    if (Math.abs(viewport.scrollTop - top) > 0.5) viewport.scrollTop = top
    lastTop = viewport.scrollTop
    lastFromEnd = maxTop() - lastTop
  }

  function noticeUserScroll(): void {
    // Content that has just changed moves the position by itself, and `update` is about to put it right.
    if (mode.kind !== 'free' && maxTop() !== lastMaxTop) return
    const top = viewport.scrollTop
    if (Math.abs(top - lastTop) < 1) return
    if (maxTop() - top > END_TOLERANCE_PX) mode = { kind: 'free' }
    else if (top > lastTop) mode = { kind: 'follow' }
    // A message above that takes on its real height moves the position too, but not the distance from the end.
    const fromEnd = maxTop() - top
    if (Math.abs(fromEnd - lastFromEnd) >= 1) isHeadingUp = fromEnd > lastFromEnd
    lastTop = top
    lastFromEnd = fromEnd
  }

  function update(): void {
    lastMaxTop = maxTop()
    lastFromEnd = maxTop() - viewport.scrollTop
    const question = mode.kind === 'anchor' ? findMessage(mode.messageKey) : null
    if (question !== null) {
      // Of a very long question only the end stays in view.
      const { offsetTop, offsetHeight } = question
      const pinnedTop = Math.max(offsetTop - PIN_MARGIN_PX, offsetTop + offsetHeight - viewport.clientHeight / 3)
      scrollTo(Math.min(pinnedTop, maxTop()))
      if (maxTop() > Math.max(0, pinnedTop)) mode = { kind: 'free' }
    } else if (mode.kind === 'follow') {
      scrollTo(maxTop())
    }
    reportPlace()
  }

  function reportPlace(): void {
    const { scrollTop, clientHeight } = viewport
    const offersEnd = maxTop() - scrollTop > JUMP_BUTTON_DISTANCE_PX
    // The button lies over the text, so it waits until the user is on the way up.
    const offersStart = isHeadingUp && offersEnd && scrollTop > clientHeight
    onPlace({ offersStart, offersEnd, questionKey: questionAbove(scrollTop + clientHeight / (offersEnd ? 8 : 1)) })
  }

  /** The last question that begins above the line, else the first. */
  function questionAbove(line: number): string | undefined {
    let [low, high] = [0, rows.length - 1]
    while (low < high) {
      const middle = Math.ceil((low + high) / 2)
      const row = rows[middle]
      if (row instanceof HTMLElement && row.offsetTop <= line) low = middle
      else high = middle - 1
    }
    return rows[low]?.getAttribute('data-message-id') ?? undefined
  }

  function setMode(next: Mode): void {
    mode = next
    isHeadingUp = false
    update()
  }

  const listening = new AbortController()
  const passive = { passive: true, signal: listening.signal }
  viewport.addEventListener(
    'scroll',
    () => {
      noticeUserScroll()
      reportPlace()
    },
    passive,
  )
  viewport.addEventListener(
    'wheel',
    ({ deltaY }) => {
      if (deltaY < 0 && viewport.scrollTop > 0) mode = { kind: 'free' }
    },
    passive,
  )
  // What the user unfolds stays under the pointer.
  content.addEventListener(
    'click',
    ({ target }) => {
      if (target instanceof Element && target.closest('[aria-expanded]') !== null) mode = { kind: 'free' }
    },
    passive,
  )

  const observer = new ResizeObserver(update)
  observer.observe(content)
  observer.observe(viewport)
  update()

  return {
    /** Measures in the next frame, so that the key press that sends is not held up by a layout. */
    startTurn(messageKey: string): void {
      mode = { kind: 'anchor', messageKey }
      isHeadingUp = false
      requestAnimationFrame(update)
    },

    scrollToEnd: () => setMode({ kind: 'follow' }),

    scrollToStart(): void {
      scrollTo(0)
      setMode({ kind: 'free' })
    },

    scrollToMessage(messageKey: string): void {
      setMode({ kind: 'free' })
      // Messages that come near the screen trade their estimated height for the real one over the next frames.
      let framesLeft = SETTLING_FRAMES
      function align(): void {
        const message = findMessage(messageKey)
        if (message !== null) scrollTo(message.offsetTop - PIN_MARGIN_PX)
        if (framesLeft-- > 0) requestAnimationFrame(align)
      }
      align()
    },

    dispose(): void {
      listening.abort()
      observer.disconnect()
    },
  }
}

/*
 * Positions a floating card inside the calendar. On mount the hook measures card, calendar and
 * anchor and settles on a preferred point. Each later change of size clamps that same point again,
 * so a card pushed aside by a narrow window returns when there is room.
 */
import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'

const MARGIN_PX = 8
/** Where notices appear. Only a card that needs the room lies there. */
const NOTICE_SPACE_PX = 68

interface Size {
  readonly width: number
  readonly height: number
}

interface Point {
  readonly left: number
  readonly top: number
}

type Box = Size & Point

/** Beside the anchor where there is room, else below or above it. All in the coordinates of the calendar. */
function preferredCardPosition(anchor: Box | null, card: Size, bounds: Size): Point {
  // Without an anchor the card is centred, a third of the way down the free height: a 400 by 300
  // card in 1000 by 900 gets left 300 and top 200.
  if (anchor === null) return { left: (bounds.width - card.width) / 2, top: (bounds.height - card.height) / 3 }
  const right = anchor.left + anchor.width + MARGIN_PX
  const left = anchor.left - MARGIN_PX - card.width
  const top = anchor.top - 2 * MARGIN_PX
  if (right + card.width + MARGIN_PX <= bounds.width) return { left: right, top }
  if (left >= MARGIN_PX) return { left, top }
  const below = anchor.top + anchor.height + MARGIN_PX
  return {
    left: anchor.left + (anchor.width - card.width) / 2,
    top: below + card.height + MARGIN_PX <= bounds.height ? below : anchor.top - MARGIN_PX - card.height,
  }
}

function clampToBounds(position: number, size: number, available: number, endMargin = MARGIN_PX): number {
  // The outer `max` wins when the card does not fit. With 600 available, a 560 px card and the
  // notice space, the limit is -28, so the card starts at 8 and reaches into that space.
  return Math.round(Math.max(MARGIN_PX, Math.min(position, available - size - endMargin)))
}

/** Places the card once, then only keeps it inside the calendar as either changes size. */
export function useFloatingCardPosition(ref: RefObject<HTMLElement | null>, getAnchor: () => DOMRect | null): void {
  const readAnchor = useEffectEvent(getAnchor)

  useLayoutEffect(() => {
    const card = ref.current
    const scope = card?.closest('[data-workspace-calendar]')
    if (!card || !scope) return
    let preferred: Point | undefined

    const place = () => {
      const bounds = scope.getBoundingClientRect()
      card.style.setProperty('--calendar-card-width', `${Math.max(0, bounds.width - 2 * MARGIN_PX)}px`)
      card.style.setProperty('--calendar-card-height', `${Math.max(0, bounds.height - 2 * MARGIN_PX)}px`)
      // Measured after the two properties are set, because styles that use them can change the
      // card's size.
      const size = { width: card.offsetWidth, height: card.offsetHeight }
      // `??=` reads the anchor on the first run only, so later scrolling or removal of the anchor
      // does not move the card.
      preferred ??= preferredCardPosition(relativeTo(bounds, readAnchor()), size, bounds)
      card.style.left = `${clampToBounds(preferred.left, size.width, bounds.width)}px`
      card.style.top = `${clampToBounds(preferred.top, size.height, bounds.height, NOTICE_SPACE_PX)}px`
    }

    place()
    const observer = new ResizeObserver(place)
    observer.observe(card)
    observer.observe(scope)
    return () => observer.disconnect()
  }, [ref])
}

function relativeTo(bounds: DOMRect, rect: DOMRect | null): Box | null {
  return rect && { left: rect.left - bounds.left, top: rect.top - bounds.top, width: rect.width, height: rect.height }
}

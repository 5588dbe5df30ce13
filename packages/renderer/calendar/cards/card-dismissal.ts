import { type RefObject, useEffect, useEffectEvent } from 'react'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { swallowNextClick } from '../drag/track-pointer'

export const GRID_PANEL_ID = 'calendar-view-tabpanel'

/** What a press outside a card landed on. */
export interface OutsidePress {
  readonly target: Element
  readonly isEmptyDaySpace: boolean
  readonly eventElement: HTMLElement | null
  readonly isTodo: boolean
  /** Keeps the press, and the click that follows, from doing anything else. */
  consume(): void
}

/** Escape closes the card, unless one of its menus, lists or dialogs is open and takes the key. */
export function useCardEscape(close: () => void): void {
  const onEscape = useEffectEvent(close)
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      if (event.key !== 'Escape' || isEscapeOwnedElsewhere()) return
      event.preventDefault()
      event.stopPropagation()
      onEscape()
    }
    window.addEventListener('keydown', onKeyDown, true)
    return () => window.removeEventListener('keydown', onKeyDown, true)
  }, [])
}

/** Sees a press before the grid does. While a popup of the card is open, a press only closes that. */
export function useOutsidePress(ref: RefObject<HTMLElement | null>, onPress: (press: OutsidePress) => void): void {
  const onOutsidePress = useEffectEvent(onPress)
  useEffect(() => {
    function onPointerDown(event: PointerEvent): void {
      const { target } = event
      if (!(target instanceof Element) || ref.current?.contains(target) || isEscapeOwnedElsewhere()) return
      if (target.closest('[data-calendar-v2-portal]')) return
      const eventElement = target.closest<HTMLElement>('[data-event-id]')
      const isTodo = target.closest('[data-todo-id]') !== null
      const isInDay = target.closest(`#${GRID_PANEL_ID} :is([data-day], [data-allday-row], [data-month-day])`) !== null
      onOutsidePress({
        target,
        eventElement,
        isTodo,
        isEmptyDaySpace: isInDay && target.closest('button') === null && !isTodo,
        consume() {
          event.preventDefault()
          event.stopPropagation()
          swallowNextClick()
        },
      })
    }
    window.addEventListener('pointerdown', onPointerDown, true)
    return () => window.removeEventListener('pointerdown', onPointerDown, true)
  }, [ref])
}

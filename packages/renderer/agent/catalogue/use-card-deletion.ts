import { useRef } from 'react'

/** Gives the focus of a deleted card to the one in its place. */
export function useCardDeletion() {
  const nearest = useRef<readonly Element[]>([])
  return {
    /** Call it while the card is still there. */
    willDelete(name: string): void {
      const cards = [...document.querySelectorAll('main article')]
      const place = cards.findIndex((card) => card.getAttribute('aria-label') === name)
      nearest.current = [...cards.slice(place + 1), ...cards.slice(0, Math.max(0, place)).reverse()]
    },
    findNextFocus: (): HTMLElement | undefined =>
      nearest.current.find((card) => card.isConnected)?.querySelector('button') ?? undefined,
  }
}

import { useRef } from 'react'

const listCards = () => [...document.querySelectorAll('main article')]
const isNamed = (name: string) => (card: Element) => card.getAttribute('aria-label') === name

export const findCard = (name: string) => listCards().find(isNamed(name))

/** Gives the focus of a deleted card to the one in its place. */
export function useCardDeletion() {
  const nearest = useRef<readonly Element[]>([])
  return {
    /** Call it while the card is still there. */
    willDelete(name: string): void {
      const cards = listCards()
      const place = cards.findIndex(isNamed(name))
      nearest.current = [...cards.slice(place + 1), ...cards.slice(0, Math.max(0, place)).reverse()]
    },
    findNextFocus: (): HTMLElement | undefined =>
      nearest.current.find((card) => card.isConnected)?.querySelector('button') ?? undefined,
  }
}

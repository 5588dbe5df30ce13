import type { AssistantPart } from '../engine/agent-blocks'
import type { ReplyImage } from '../engine/reply-cards'

/** A group of images, under an id that it keeps when it moves, grows or is reordered. */
export interface ImageCard {
  readonly id: number
  /** The index of its part. */
  readonly position: number
  readonly images: readonly ReplyImage[]
}

export interface ImageCards {
  readonly cards: readonly ImageCard[]
  readonly nextId: number
}

type Group = Omit<ImageCard, 'id'>

export const imageKeyOf = ({ fileId, url }: ReplyImage) => fileId ?? url

const signatureOf = ({ images }: Group) => JSON.stringify(images.map(imageKeyOf).sort())
const isSame = (a: Group, b: Group) => signatureOf(a) === signatureOf(b)
const overlaps = (a: Group, b: Group) => a.images.some((image) => b.images.map(imageKeyOf).includes(imageKeyOf(image)))

/** A group takes over an old card only where each is the other's single match. */
export function reconcileImageCards(previous: ImageCards, parts: readonly AssistantPart[]): ImageCards {
  const groups = parts.flatMap((part, position): Group | [] =>
    part.kind === 'action.image' ? { position, images: part.images } : [],
  )
  const ids = new Map<Group, number>()
  for (const matches of [isSame, overlaps]) {
    const freeCards = previous.cards.filter(({ id }) => ![...ids.values()].includes(id))
    const freeGroups = groups.filter((group) => !ids.has(group))
    for (const group of freeGroups) {
      const [card, rival] = freeCards.filter((candidate) => matches(candidate, group))
      if (card !== undefined && rival === undefined && freeGroups.filter((other) => matches(card, other)).length === 1)
        ids.set(group, card.id)
    }
  }
  let { nextId } = previous
  const cards = groups.map((group) => ({ ...group, id: ids.get(group) ?? nextId++ }))
  return { cards, nextId }
}

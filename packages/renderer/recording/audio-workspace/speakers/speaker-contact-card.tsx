import { type RefObject, useLayoutEffect } from 'react'
import { createPortal } from 'react-dom'
import { ContactAvatar } from '#renderer/data/contacts/contact-avatar'
import { MaterialSymbolIconCall, MaterialSymbolIconMail } from '#renderer/icons/audio-icons'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { POPUP_SURFACE } from '#renderer/ui/popup-look'
import type { SpeakerProfile } from './speaker-profiles'

const MENU_GAP_PX = 8
const WINDOW_MARGIN_PX = 12

interface SpeakerContactCardProps {
  cardRef: RefObject<HTMLDivElement | null>
  item: SpeakerProfile
  anchorEl: HTMLElement
  menuEl: HTMLElement
  onPointerEnter(): void
  onPointerLeave(): void
}

/** Beside the menu, on the right where there is room, and level with the item. */
function placeCard(card: HTMLElement, item: DOMRect, menu: DOMRect): void {
  const { offsetWidth: width, offsetHeight: height } = card
  const fitsRight = menu.right + MENU_GAP_PX + width <= window.innerWidth - WINDOW_MARGIN_PX
  const left = fitsRight ? menu.right + MENU_GAP_PX : menu.left - MENU_GAP_PX - width
  const top = Math.min(item.top - 24, window.innerHeight - WINDOW_MARGIN_PX - height)
  card.style.left = `${Math.max(WINDOW_MARGIN_PX, left)}px`
  card.style.top = `${Math.max(WINDOW_MARGIN_PX, top)}px`
}

export function SpeakerContactCard({ cardRef, item, anchorEl, menuEl, ...handlers }: SpeakerContactCardProps) {
  // Measured and placed before it is painted.
  useLayoutEffect(() => {
    if (cardRef.current === null || !anchorEl.isConnected) return
    placeCard(cardRef.current, anchorEl.getBoundingClientRect(), menuEl.getBoundingClientRect())
  })
  return createPortal(
    <div
      ref={cardRef}
      data-audio-workspace=""
      data-testid="speaker-contact-card"
      className={joinClassNames(POPUP_SURFACE, 'fixed z-overlay w-65 max-w-[calc(100vw-24px)] p-4 text-row')}
      {...handlers}
    >
      <ContactDetails item={item} />
    </div>,
    document.body,
  )
}

export function ContactDetails({ item }: { item: SpeakerProfile }) {
  const notes = item.notes?.trim()
  const rows = [
    { key: 'email', Icon: MaterialSymbolIconMail, text: item.email?.trim() },
    { key: 'phone', Icon: MaterialSymbolIconCall, text: item.phone?.trim() },
  ]
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center gap-3 text-sm font-semibold wrap-anywhere">
        <ContactAvatar name={item.name} photo={item.photo} size="lg" />
        {item.name}
      </div>
      {rows.map(
        ({ key, Icon, text }) =>
          text && (
            <div key={key} className="flex items-center gap-2">
              <Icon className="size-3.5 shrink-0 text-muted-foreground" />
              <span className="truncate">{text}</span>
            </div>
          ),
      )}
      {notes && <p className="line-clamp-4 text-xs whitespace-pre-line text-muted-foreground wrap-anywhere">{notes}</p>}
    </div>
  )
}

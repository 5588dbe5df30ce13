import { escapeHtml } from '#renderer/markdown/escape-html'
import { choosePicture, hostOfPicture, mayLoadPicture } from '#renderer/markdown/pictures/picture-rule'
import { markdownShowImage } from '#renderer/messages/markdown'

interface Picture {
  readonly src?: string | null
  readonly alt?: string | null
  readonly title?: string | null
}

/** The picture, or the same markup as `HeldPicture` while it waits for a click. */
export function pictureHtml({ src, alt, title }: Picture, className?: string): string {
  const address = src ?? ''
  if (address === '' || mayLoadPicture(address)) {
    const attributes = { src: address, alt: alt ?? '', title, class: className, draggable: 'false' }
    const written = Object.entries(attributes).flatMap(([name, value]) =>
      value == null ? [] : ` ${name}="${escapeHtml(value)}"`,
    )
    return `<img${written.join('')} referrerpolicy="no-referrer">`
  }
  const name = alt ? `<span>${escapeHtml(alt)}</span>` : ''
  const action = `<span class="held-picture-action">${escapeHtml(markdownShowImage({ host: hostOfPicture(address) }))}</span>`
  return `<button type="button" class="held-picture">${name}${action}<span dir="ltr" class="held-picture-address">${escapeHtml(address)}</span></button>`
}

/** Shows the picture that was clicked, and returns whether there was one. */
export function chooseClickedPicture(target: Element): boolean {
  // Read from its text, since the sanitiser changes attribute values.
  const address = target.closest('.held-picture')?.querySelector('.held-picture-address')?.textContent
  if (address == null) return false
  choosePicture(address, { remember: true })
  return true
}

import type { ComponentProps } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { markdownShowImage } from '#renderer/messages/markdown'
import { choosePicture, hostOfPicture, mayLoadPicture, pictureRuleVersion } from './picture-rule'
import '../prose.css'

export function useMayLoadPicture(address: string | undefined): boolean {
  useStore(pictureRuleVersion)
  return address !== undefined && mayLoadPicture(address)
}

interface HeldPictureProps {
  readonly address: string
  readonly alt?: string
  /** In the user's own notes a picture that was shown once loads by itself from then on. */
  readonly remember?: boolean
}

/** Stands for a picture that waits for a click. A memo that is only shown has the same markup. */
export function HeldPicture({ address, alt, remember = false }: HeldPictureProps) {
  return (
    <button
      type="button"
      className="held-picture"
      onClick={(event) => {
        // It may stand in a link.
        event.preventDefault()
        event.stopPropagation()
        choosePicture(address, { remember })
      }}
    >
      {alt && <span>{alt}</span>}
      <span className="held-picture-action">{markdownShowImage({ host: hostOfPicture(address) })}</span>
      <span dir="ltr" className="held-picture-address">
        {address}
      </span>
    </button>
  )
}

/** An image element for a text that others may have written. */
export function TextPicture({ remember, ...props }: ComponentProps<'img'> & { remember?: boolean }) {
  const { src, alt } = props
  const mayLoad = useMayLoadPicture(src)
  if (!src) return alt
  if (!mayLoad) return <HeldPicture address={src} alt={alt} remember={remember} />
  return <img referrerPolicy="no-referrer" {...props} alt={alt ?? ''} />
}

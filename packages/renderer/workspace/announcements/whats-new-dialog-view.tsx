import { useRef, useState } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { announcementConfirm } from '#renderer/messages/announcements'
import { uiClose } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogTitle } from '#renderer/ui/dialog'

interface WhatsNewDialogViewProps {
  readonly open: boolean
  readonly onOpenChange: (open: boolean) => void
  readonly imageSrc?: string
  readonly imageAlt?: string
  readonly title: string
  readonly description: string
}

export function WhatsNewDialogView(props: WhatsNewDialogViewProps) {
  const { open, onOpenChange, imageSrc, imageAlt = '', title, description } = props
  const titleRef = useRef<HTMLHeadingElement>(null)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        initialFocus={titleRef}
        className="max-h-[min(500px,100dvh-2rem)] w-[min(440px,100vw-2rem)] gap-0 overflow-hidden bg-card p-0 sm:max-w-none"
      >
        {/* In a low window the picture scrolls along; otherwise there is room to keep it. */}
        <div className="flex min-h-0 flex-1 flex-col [@media(max-height:520px)]:overflow-y-auto">
          <Picture key={imageSrc} src={imageSrc} alt={imageAlt} />
          <div className="min-h-0 flex-1 overflow-y-auto px-6 pt-5 pb-2 text-center [@media(max-height:520px)]:flex-none [@media(max-height:520px)]:overflow-visible">
            <DialogTitle ref={titleRef} tabIndex={-1} className="pe-0 text-lg font-bold wrap-anywhere outline-none">
              {title}
            </DialogTitle>
            <DialogDescription className="mt-2 whitespace-pre-line">{description}</DialogDescription>
          </div>
        </div>
        <div className="flex shrink-0 justify-center px-6 pt-3 pb-5">
          <DialogClose
            render={
              <Button className="h-auto min-h-10 min-w-30 rounded-full px-6 text-sm whitespace-normal max-[350px]:w-full" />
            }
          >
            {announcementConfirm()}
          </DialogClose>
        </div>
        <DialogClose
          aria-label={uiClose()}
          className="absolute top-3 right-3 grid size-7 place-items-center rounded-full bg-black/45 text-white outline-ring after:absolute after:-inset-1.5 hover:bg-black/60 focus-visible:outline-2 focus-visible:outline-offset-2"
        >
          <ControlIconClose className="size-4.5" />
        </DialogClose>
      </DialogContent>
    </Dialog>
  )
}

/** The area stays when its picture cannot be loaded, so that the text does not move. */
function Picture({ src, alt }: { src: string | undefined; alt: string }) {
  const [hasFailed, setFailed] = useState(false)
  return (
    <div className="aspect-2/1 w-full shrink-0 bg-muted">
      {src && !hasFailed && (
        <img src={src} alt={alt} className="size-full object-cover" onError={() => setFailed(true)} />
      )}
    </div>
  )
}

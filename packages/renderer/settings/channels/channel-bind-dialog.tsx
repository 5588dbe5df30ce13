import { useEffect, useEffectEvent, useState } from 'react'
import { findChannel } from '#renderer/data/channels/channel-descriptors'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import { openWebLink } from '#renderer/markdown/open-web-link'
import * as m from '#renderer/messages/channels'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Drawer, DrawerContent, DrawerDescription, DrawerHeader, DrawerTitle } from '#renderer/ui/drawer'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { ChannelQrPanel } from './channel-qr-panel'
import { useChannelBindSession } from './use-channel-bind-session'

interface ChannelBindDialogProps {
  /** The channel to connect; null while the dialog is closed. */
  readonly channel: string | null
  readonly onClose: () => void
}

export function ChannelBindDialog({ channel, onClose }: ChannelBindDialogProps) {
  const open = channel !== null
  const isNarrow = useIsMobile()
  const focusReturn = useFocusReturn()
  const { phase, value, link, beginBind, refresh, reset } = useChannelBindSession({ open, onConfirmed: onClose })

  const begin = useEffectEvent(beginBind)
  useEffect(() => {
    if (channel !== null) begin(channel)
  }, [channel])

  // The dialog keeps its text while it fades out.
  const [shownChannel, setShownChannel] = useState(channel)
  if (channel !== null && channel !== shownChannel) setShownChannel(channel)
  const descriptor = findChannel(shownChannel)
  if (descriptor === undefined) return null

  function close(): void {
    reset()
    onClose()
  }

  const title = m.channelConnectTitle({ channel: descriptor.name() })
  const description = m.channelsExplanation()
  const panel = (
    <ChannelQrPanel phase={phase} value={value} title={title} scanHint={descriptor.scanHint?.()} onRefresh={refresh} />
  )

  if (!isNarrow) {
    return (
      <Dialog open={open} onOpenChange={close}>
        <DialogContent className="sm:max-w-80" {...focusReturn}>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription className="sr-only">{description}</DialogDescription>
          </DialogHeader>
          {panel}
        </DialogContent>
      </Dialog>
    )
  }
  return (
    <Drawer open={open} onOpenChange={close}>
      <DrawerContent>
        <DrawerHeader>
          <DrawerTitle>{title}</DrawerTitle>
          <DrawerDescription className="sr-only">{description}</DrawerDescription>
        </DrawerHeader>
        {panel}
        {descriptor.allowsLink && phase.type === 'polling' && link !== undefined && (
          <Button size="lg" className="w-full" onClick={() => openWebLink(link)}>
            {m.channelOpenLink({ channel: descriptor.name() })}
          </Button>
        )}
      </DrawerContent>
    </Drawer>
  )
}

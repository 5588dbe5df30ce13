import { QRCodeSVG } from 'qrcode.react'
import { ControlIconFitScreen } from '#renderer/icons/control-icons'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/channels'
import { Button } from '#renderer/ui/button'
import { Skeleton } from '#renderer/ui/skeleton'
import type { BindPhase } from './bind-phase'

interface ChannelQrPanelProps {
  readonly phase: BindPhase
  /** What the QR code says. */
  readonly value: string | undefined
  readonly title: string
  readonly scanHint: string | undefined
  readonly onRefresh: () => void
}

const CODE_SIZE_PX = 176

export function ChannelQrPanel({ phase, value, title, scanHint, onRefresh }: ChannelQrPanelProps) {
  const isOver = phase.type === 'expired' || phase.type === 'failed'
  const isWaiting = !isOver && (phase.type === 'starting' || value === undefined)
  return (
    <div className="flex flex-col items-center gap-3 py-2">
      <div className="relative grid size-52 place-items-center">
        <div
          className={`grid size-full place-items-center rounded-xl border border-border bg-white transition-[opacity,filter] duration-200 ${isOver ? 'opacity-40 grayscale' : ''}`}
        >
          {isWaiting && <Skeleton role="status" aria-label={m.channelPreparing()} className="size-44 bg-black/8" />}
          {!isWaiting && value !== undefined && <QRCodeSVG value={value} title={title} level="M" size={CODE_SIZE_PX} />}
        </div>
        {isOver && (
          <div
            role="status"
            className="absolute flex flex-col items-center gap-2 rounded-lg bg-popover p-3 shadow-raised"
          >
            <p className="max-w-36 text-center text-xs font-medium">
              {phase.type === 'expired' ? m.channelCodeExpired() : m.channelNotConnected()}
            </p>
            <Button variant="outline" onClick={onRefresh}>
              <InterfaceIconRefresh data-icon="inline-start" />
              {m.channelRefresh()}
            </Button>
          </div>
        )}
      </div>
      {scanHint !== undefined && (
        <p data-testid="channel-qr-scan-hint" className="text-center text-xs text-balance text-muted-foreground">
          <ControlIconFitScreen className="me-1.5 inline size-3.5 align-text-bottom" />
          {scanHint}
        </p>
      )}
    </div>
  )
}

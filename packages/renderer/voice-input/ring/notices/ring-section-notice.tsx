import type { ComponentProps } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { useLocale } from '#renderer/messages/locale'
import {
  ringAllowBluetooth,
  ringBluetoothRefusedDetail,
  ringConnectionLimit,
  ringOpenBluetooth,
} from '#renderer/messages/ring'
import { uiClose } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import { MAX_CONNECTED_RINGS } from '#shared/ring-domain/ring-limits'
import type { RingBluetoothAccess } from '../bluetooth-access'
import { RingErrorCodeDisclosure } from './error-code-disclosure'
import { ringBannerAction, ringBannerText } from './error-texts'
import type { RingNotice } from './section-notice'

const NOTICE = 'flex gap-2 rounded-md px-3 py-2 text-xs/5'
const ALERT = `${NOTICE} bg-destructive-tint/10 text-destructive dark:bg-destructive-tint/20`

function RingNoticeCloseButton({ tone, ...props }: ComponentProps<'button'> & { tone: 'destructive' | 'muted' }) {
  const colour = tone === 'destructive' && 'text-destructive hover:bg-destructive-tint/10 hover:text-destructive'
  return (
    <Button
      data-slot="ring-notice-close"
      variant="ghost"
      size="icon-sm"
      aria-label={uiClose()}
      className={joinClassNames('-my-0.5 -me-1.5', colour)}
      {...props}
    >
      <ControlIconClose className="size-3.5" />
    </Button>
  )
}

interface RingErrorBannerProps {
  readonly errorCode: RingErrorCode
  readonly actionFailed: boolean
  readonly access: RingBluetoothAccess
  readonly onDismiss?: () => void
}

export function RingErrorBanner({ errorCode, actionFailed, access, onDismiss }: RingErrorBannerProps) {
  const appName = useLocale().desktopAppNames.displayName
  const action = ringBannerAction(errorCode)
  const text =
    action === 'grant_bluetooth' ? ringBluetoothRefusedDetail({ appName }) : ringBannerText(errorCode, actionFailed)
  return (
    <div
      data-slot="ring-error-banner"
      className={joinClassNames(ALERT, action === null ? 'items-start' : 'flex-wrap items-center')}
    >
      <div className="min-w-48 flex-1">
        <p role="alert">{text}</p>
        <RingErrorCodeDisclosure code={errorCode} />
      </div>
      {action === 'grant_bluetooth' && (
        <Button variant="outline" size="sm" disabled={access.granting} onClick={access.grantBluetooth}>
          {ringAllowBluetooth()}
        </Button>
      )}
      {action === 'open_bluetooth_settings' && (
        <Button variant="outline" size="sm" onClick={access.openBluetooth}>
          {ringOpenBluetooth()}
        </Button>
      )}
      {onDismiss && <RingNoticeCloseButton tone="destructive" onClick={onDismiss} />}
    </div>
  )
}

/** A failure must not stay below the edge of the window, away from the button that caused it. */
const reveal = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: 'nearest' })

interface RingSectionNoticeProps {
  readonly notice: RingNotice | null
  readonly actionFailed: boolean
  readonly access: RingBluetoothAccess
  readonly onDismiss: () => void
}

function renderNotice({ notice, access, onDismiss }: RingSectionNoticeProps) {
  switch (notice?.kind) {
    case undefined:
      return null
    case 'connection_limit':
      return (
        <output data-slot="ring-connection-limit" className={`${NOTICE} bg-muted text-muted-foreground`}>
          <span className="min-w-0 flex-1">{ringConnectionLimit({ max: String(MAX_CONNECTED_RINGS) })}</span>
          <RingNoticeCloseButton tone="muted" onClick={onDismiss} />
        </output>
      )
    case 'inline_alert':
      return (
        <div data-slot="ring-inline-alert" className={ALERT}>
          <div className="min-w-0 flex-1">
            <p role="alert">{notice.copy}</p>
            <RingErrorCodeDisclosure code={notice.code} />
          </div>
          <RingNoticeCloseButton tone="destructive" onClick={onDismiss} />
        </div>
      )
    case 'error_banner': {
      const { errorCode, actionFailed, dismissible } = notice
      return (
        <RingErrorBanner {...{ errorCode, actionFailed, access }} onDismiss={dismissible ? onDismiss : undefined} />
      )
    }
  }
}

export function RingSectionNotice(props: RingSectionNoticeProps) {
  if (props.notice === null) return null
  return (
    <div key={props.notice.kind} ref={props.actionFailed ? reveal : undefined} className="scroll-mb-21 pb-4">
      {renderNotice(props)}
    </div>
  )
}

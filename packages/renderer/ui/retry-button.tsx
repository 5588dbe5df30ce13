import type { ComponentProps } from 'react'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from './button'

interface RetryButtonProps extends Omit<ComponentProps<typeof Button>, 'children' | 'disabled'> {
  /** A try is under way. */
  readonly isBusy?: boolean
}

/** The first action on a page that did not load. */
export function RetryButton({ isBusy, onClick, ...props }: RetryButtonProps) {
  return (
    // It keeps the focus meanwhile, for another try.
    <Button aria-disabled={isBusy} onClick={isBusy ? undefined : onClick} {...props}>
      <InterfaceIconRefresh />
      {uiRetry()}
    </Button>
  )
}

import type { ComponentProps } from 'react'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from './button'

/** The first action on a page that did not load. */
export function RetryButton(props: Omit<ComponentProps<typeof Button>, 'children'>) {
  return (
    <Button {...props}>
      <InterfaceIconRefresh />
      {uiRetry()}
    </Button>
  )
}

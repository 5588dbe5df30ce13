import { useId } from 'react'
import * as m from '#renderer/messages/permission'
import { Button, type ButtonLook } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import type { PermissionKey } from '#shared/permission-domain/registry'
import type { PermissionCardAction } from '#shared/permission-domain/selectors'
import { grantPermission, recheckPermission, relaunchApp, usePermissionActionRunner } from './permission-client'

type OpenPermissionAction = Exclude<PermissionCardAction, 'done'>

const LABELS: Readonly<Record<OpenPermissionAction, () => string>> = {
  grant: m.permissionAllow,
  recheck: m.permissionCheckAgain,
  restart: m.permissionRestart,
}

interface PermissionActionButtonProps extends ButtonLook {
  readonly permission: PermissionKey
  readonly action: OpenPermissionAction
  /** The element that names the permission; the button's own label does not. */
  readonly titleId: string
  /** Replaces the label while the action runs. */
  readonly pendingLabel?: string
  /** Called with whether a restart was refused, and with false as soon as another one is tried. */
  readonly onRestartRefused?: (isRefused: boolean) => void
}

export function PermissionActionButton(props: PermissionActionButtonProps) {
  const { permission, action, titleId, pendingLabel, onRestartRefused, ...look } = props
  const { pending, run } = usePermissionActionRunner()
  const id = useId()

  async function restart(): Promise<void> {
    onRestartRefused?.(false)
    const isRestarting = await relaunchApp()
    onRestartRefused?.(!isRestarting)
  }
  const actions: Readonly<Record<OpenPermissionAction, () => Promise<void>>> = {
    grant: () => grantPermission(permission),
    recheck: () => recheckPermission(permission),
    restart,
  }

  return (
    <Button
      id={id}
      aria-labelledby={`${id} ${titleId}`}
      aria-busy={pending}
      disabled={pending}
      onClick={() => run(actions[action])}
      {...look}
    >
      {pending && <Spinner data-icon="inline-start" />}
      {(pending && pendingLabel) || LABELS[action]()}
    </Button>
  )
}

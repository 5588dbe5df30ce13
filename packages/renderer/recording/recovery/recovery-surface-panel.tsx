import type { ComponentProps } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { RecoveryDeleteDialog } from './recovery-delete-dialog'
import { RecoveryList } from './recovery-list'
import { RecoveryStatusRegion, UnreadableNotice } from './recovery-status'
import { type RecoverySurfaceProps, RecoverySurfaceProvider } from './recovery-surface'

/** The signed-in user's audio on this machine, with what can be done with it. */
export function RecoverySurfacePanel(props: RecoverySurfaceProps & ComponentProps<'div'>) {
  const { source, onOpen, onRestored, onFinish, unreadableAction, className, ...container } = props
  return (
    <RecoverySurfaceProvider {...{ source, onOpen, onRestored, onFinish, unreadableAction }}>
      <div
        data-slot="recovery-root"
        className={joinClassNames('@container/recovery-surface', className)}
        {...container}
      >
        <RecoveryStatusRegion />
        <RecoveryList />
        <UnreadableNotice />
        <RecoveryDeleteDialog />
      </div>
    </RecoverySurfaceProvider>
  )
}

import { lazy, Suspense } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { permissionRecordingWindowTitle } from '#renderer/messages/permission'
import { Dialog, DialogContent } from '#renderer/ui/dialog'
import { usePermissionSnapshot } from './permission-client'

const PermissionAccessView = lazy(async () => ({
  default: (await import('./permission-access-view')).PermissionAccessView,
}))

interface PermissionAccessDialogProps {
  readonly onComplete: () => void
  readonly onDismiss: () => void
}

/** What a browser shows in place of the permission window. Open while it is mounted. */
export function PermissionAccessDialog({ onComplete, onDismiss }: PermissionAccessDialogProps) {
  const snapshot = usePermissionSnapshot()
  const appName = useLocale().desktopAppNames.displayName
  return (
    <Dialog open onOpenChange={(isOpen) => isOpen || onDismiss()}>
      <DialogContent
        aria-label={permissionRecordingWindowTitle({ appName })}
        className="permission-access-dialog max-h-[calc(100dvh-2rem)] overflow-y-auto p-0 pt-10 sm:max-w-184.5"
      >
        <Suspense>{snapshot && <PermissionAccessView snapshot={snapshot} onFinish={onComplete} />}</Suspense>
      </DialogContent>
    </Dialog>
  )
}

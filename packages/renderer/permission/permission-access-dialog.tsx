import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { useLocale } from '#renderer/messages/locale'
import { permissionRecordingWindowTitle } from '#renderer/messages/permission'
import { Dialog, DialogContent } from '#renderer/ui/dialog'
import { usePermissionSnapshot } from './permission-client'

const PermissionAccessView = lazyPiece(async () => (await import('./permission-access-view')).PermissionAccessView)

interface PermissionAccessDialogProps {
  readonly onComplete: () => void
  readonly onClose: () => void
}

/** What a browser shows in place of the permission window. Open while it is mounted. */
export function PermissionAccessDialog({ onComplete, onClose }: PermissionAccessDialogProps) {
  const snapshot = usePermissionSnapshot()
  const appName = useLocale().desktopAppNames.displayName
  return (
    <Dialog open onOpenChange={(isOpen) => isOpen || onClose()}>
      <DialogContent
        aria-label={permissionRecordingWindowTitle({ appName })}
        className="permission-access-dialog max-h-[calc(100dvh-2rem)] overflow-y-auto p-0 pt-10 sm:max-w-184.5"
      >
        {snapshot && <PermissionAccessView snapshot={snapshot} onFinish={onComplete} onClose={onClose} />}
      </DialogContent>
    </Dialog>
  )
}

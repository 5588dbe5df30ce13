import { getRouteApi } from '@tanstack/react-router'
import { useEffect } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { useLocale } from '#renderer/messages/locale'
import { permissionRecordingWindowTitle, permissionVoiceKeyboardWindowTitle } from '#renderer/messages/permission'
import { PermissionAccessView } from '#renderer/permission/permission-access-view'
import { usePermissionSnapshot } from '#renderer/permission/permission-client'
import { VoiceInputGuideGate } from '../guide/voice-input-guide'

const route = getRouteApi('/permission-access')

/** The core then reports the run as completed and closes the window. */
function finish(): void {
  void getDesktopBridge()?.permissionAccess.finish()
}

/** The whole window in which a user grants what a feature needs. */
export function PermissionAccessRoutePage() {
  const { context, practice } = route.useSearch()
  const snapshot = usePermissionSnapshot()
  const appName = useLocale().desktopAppNames.displayName
  const titleOf = context === 'recording' ? permissionRecordingWindowTitle : permissionVoiceKeyboardWindowTitle
  const title = titleOf({ appName })

  useEffect(() => {
    document.title = title
  }, [title])

  if (context === 'voice-keyboard') return <VoiceInputGuideGate practice={practice === 1} onFinish={finish} />
  return (
    <main className="flex h-dvh flex-col bg-background text-foreground">
      {/* The system's window controls stand at the left of this strip, so the title keeps clear of them. */}
      <div className="flex h-8 shrink-0 items-end justify-center px-20 text-row font-medium app-drag-region">
        <span className="truncate">{title}</span>
      </div>
      {snapshot !== null && <PermissionAccessView snapshot={snapshot} onFinish={finish} />}
    </main>
  )
}

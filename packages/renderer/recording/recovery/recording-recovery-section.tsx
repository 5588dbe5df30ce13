import { useRouter } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import {
  permissionAllow,
  permissionAllowed,
  permissionMicrophone,
  permissionsTitle,
} from '#renderer/messages/permission'
import * as m from '#renderer/messages/recording-recovery'
import { recordingAccess, usePermissionSnapshot } from '#renderer/permission/permission-client'
import { noteWindowRoute, openMainWindowRoute } from '#renderer/shell/content-windows/content-window-store'
import { useSettingsPanel } from '#renderer/shell/settings-parts/panel-context'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { toastApi } from '#renderer/ui/toast-api'
import { showRecordingAccess } from '../access/recording-access'
import { getRecordingStorageProbe } from '../engine/page-vault'
import { errorNameOf } from '../engine/recording-failure'
import { recordingSourceStore } from '../engine/source-store'
import { RECORDING_ROUTE_PATH } from '../start-request'
import type { RecordingRecoveryController } from './recovery-controller'
import { RecoverySurfacePanel } from './recovery-surface-panel'

/** In a browser, this page may be the one that continues the recordings it lists. */
function usePreparedRecordingPage(): void {
  useEffect(() => {
    if (getDesktopBridge() !== null || recordingSourceStore.getSnapshot() !== null) return
    let isShown = true
    async function prepare(): Promise<void> {
      const found = await getRecordingStorageProbe().peek.hasRecordingDirectories()
      if (!isShown || !found.ok || !found.value) return
      const { getLocalRecordingPage } = await import('../engine/session-host')
      if (isShown) getLocalRecordingPage()
    }
    prepare().catch((error: unknown) => {
      addRendererBreadcrumb('recording', 'recording.settings.prewarm-failed', { reason: errorNameOf(error) })
    })
    return () => {
      isShown = false
    }
  }, [])
}

/** Shows recordings and notes in the main window; in a browser, that is this page without its settings. */
function useMainPage() {
  const router = useRouter()
  const { onClose } = useSettingsPanel()
  const isDesktop = getDesktopBridge() !== null

  async function show(route: string): Promise<void> {
    if (isDesktop) {
      await openMainWindowRoute(route)
    } else {
      onClose?.()
      await router.navigate({ href: route })
    }
  }
  const recordingRoute = (recordingId: string) =>
    `${RECORDING_ROUTE_PATH}?recordingId=${encodeURIComponent(recordingId)}`
  return {
    showNote: (noteId: string) => show(noteWindowRoute(noteId)),
    showRecording: (recordingId: string) => show(recordingRoute(recordingId)),
    finishRecording: (recordingId: string) => show(`${recordingRoute(recordingId)}&finish=true`),
  }
}

function OpenFolderButton() {
  const vault = getDesktopBridge()?.recordingVault
  const [isPending, setPending] = useState(false)
  if (vault === undefined) return null

  async function open(): Promise<void> {
    setPending(true)
    const opened = await vault?.openRecordingsDirectory().catch(() => null)
    setPending(false)
    if (!opened?.ok) toastApi.error(m.recoveryFolderFailed())
  }
  return (
    <Button variant="outline" size="sm" disabled={isPending} onClick={() => void open()}>
      {m.recoveryOpenFolder()}
    </Button>
  )
}

function RecordingAccessGroup() {
  const router = useRouter()
  const snapshot = usePermissionSnapshot()
  const isSatisfied = snapshot !== null && recordingAccess.satisfied(snapshot)
  return (
    <div>
      <SettingsSectionBlock title={permissionsTitle()} preserveCase>
        <SettingsRow
          label={permissionMicrophone()}
          description={m.recordingAccessDescription()}
          control={
            isSatisfied ? (
              <span className="text-xs text-success">{permissionAllowed()}</span>
            ) : (
              <Button variant="outline" size="sm" disabled={snapshot === null} onClick={showRecordingAccess}>
                {permissionAllow()}
              </Button>
            )
          }
        />
      </SettingsSectionBlock>
      <button
        type="button"
        className="mt-2 rounded-sm px-4 text-xs text-muted-foreground underline-offset-3 hover:underline outline-ring focus-visible:outline-2"
        // The group shows only where the window's URL chooses the section.
        onClick={() => void router.navigate({ to: '/settings', search: { section: 'permission' }, replace: true })}
      >
        {m.recordingAccessAll()}
      </button>
    </div>
  )
}

/** The settings' section about recording: its permissions, and the audio that is kept on this machine. */
export function RecordingRecoverySection({ recoverySource }: { recoverySource?: RecordingRecoveryController }) {
  const env = usePlatformEnv()
  const { showNote, showRecording, finishRecording } = useMainPage()
  usePreparedRecordingPage()
  return (
    <SettingsSectionBody loading={false}>
      {recordingAccess.applies(env) && <RecordingAccessGroup />}
      <SettingsSectionBlock title={m.recoveryTitle()} preserveCase>
        <RecoverySurfacePanel
          source={recoverySource}
          onOpen={showRecording}
          onRestored={showNote}
          onFinish={finishRecording}
          unreadableAction={<OpenFolderButton />}
        />
      </SettingsSectionBlock>
    </SettingsSectionBody>
  )
}

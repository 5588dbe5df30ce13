/*
 * Connects the updater to the running application: Electron's objects go in, and state changes go
 * out to the pages by broadcast. Pages reach it through three IPC handlers, for reading the state,
 * checking and installing. An install first goes through the content windows and the core's commit
 * step. After the first frame, a packaged application also runs one delayed check by itself.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { app, autoUpdater, BrowserWindow } from 'electron'
import { redactDesktopLogText } from '#main/diagnostics/redact-log-text'
import { readRuntimeRedactionHints } from '#main/diagnostics/redaction-hints'
import type { Core } from '#main/lib/core'
import { leaveOrCancel } from '#main/windows/content-windows/content-window-controller'
import { UPDATE_ENTRY_ROUTE, type Windows } from '#main/windows/wire-windows'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { platformChannels } from '#shared/ipc/channels'
import { closeMacWindowsForUpdate } from './close-mac-windows'
import { createUpdater } from './updater'

const FIRST_CHECK_DELAY_MS = 5000

/** Updates the application. A packaged one looks for a new version soon after each start. */
export function wireUpdater(core: Core, windows: Windows): void {
  const { platform, log, reporter, ipc, broadcast, isQuitting } = core
  const getAllWindows = BrowserWindow.getAllWindows
  const updater = createUpdater({
    app,
    autoUpdater,
    platform,
    log,
    reporter,
    release: releaseMetadata,
    // The hints are read again for each text, so redaction uses those that hold at that moment.
    redact: (text) => redactDesktopLogText(text, readRuntimeRedactionHints()),
    // A successful close is not enough by itself: the windows are counted afterwards, and one that
    // is still there or has just opened makes the answer false.
    closeMacWindows: async () =>
      (await closeMacWindowsForUpdate({ app, getAllWindows })) && getAllWindows().length === 0,
    onChange: (snapshot) => broadcast(platformChannels.updater.state, snapshot),
  })

  const { getState, check, install } = platformChannels.updater
  ipc.createIpcHandler(getState, updater.getState)
  ipc.createIpcHandler(check, updater.check)
  ipc.createIpcHandler(install, async () => {
    // Tested before the windows are asked to leave, so a request without a downloaded update
    // disturbs none of them. `install` tests the phase again when its turn comes.
    if (updater.getState().phase !== 'downloaded') return
    // The commit step gets true only for 'quitting'. Both 'failed' and 'not-ready' mean that the
    // application goes on running.
    await leaveOrCancel(windows.manager.contentWindows, () =>
      core.commitPrepared(async () => (await updater.install()) === 'quitting'),
    )
    // The windows may have closed and come back, which needs an explanation.
    if (updater.getState().phase === 'error') windows.openSettingsWindow(UPDATE_ENTRY_ROUTE)
  })

  core.afterFirstFrame('updater-check', async () => {
    if (!platform.isPackaged) return
    // An unreferenced timer does not keep the process alive during the wait.
    await delay(FIRST_CHECK_DELAY_MS, undefined, { ref: false })
    // The user may have been faster, and a second check would download the update again.
    if (!isQuitting() && updater.getState().phase === 'idle') await updater.check()
  })
}

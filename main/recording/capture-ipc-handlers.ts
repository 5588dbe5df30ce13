/*
 * Answers the pages' requests about recording. Two sets of claims are kept per page: pages that
 * listen to system audio, which keep the shared capture alive, and pages that report an active
 * recording, which block a relaunch. The remaining requests pass straight to the services or the
 * device readings.
 */
import type { WebContents } from 'electron'
import type { Core } from '#main/lib/core'
import { platformChannels } from '#shared/ipc/channels'
import type { SystemAudioAvailability } from '#shared/ipc/recording-capture'
import type { AudioteeSource } from './audiotee-source'
import { getAudioInputDeviceMetadata, isLaptopLidClosed, readCaptureTime } from './device-readings'
import { createPageClaims } from './page-claims'

interface CaptureServices {
  readonly audioteeSource: AudioteeSource
  readonly availability: SystemAudioAvailability
  setPreventSleep(page: WebContents, prevent: boolean): void
}

export function registerRecordingCaptureIpcHandlers(core: Core, services: CaptureServices): void {
  const { ipc } = core
  const { audioteeSource } = services
  const channels = platformChannels.recordingCapture
  const recordingPages = createPageClaims()
  // System audio is never captured without a page that listens to it.
  const listeningPages = createPageClaims(() => {
    if (!listeningPages.isClaimed()) audioteeSource.stop()
  })

  ipc.createSenderIpcHandler(channels.start, (page, mode) => {
    // Any mode other than 'selfcheck' is treated as a recording.
    audioteeSource.start(mode === 'selfcheck' ? 'selfcheck' : 'recording')
    listeningPages.set(page, true)
  })
  // Gives up this page's claim and doesn't stop the source directly, so another page that still
  // listens keeps its audio.
  ipc.createSenderIpcHandler(channels.stop, (page) => listeningPages.set(page, false))
  ipc.createIpcHandler(channels.probeAvailability, () => services.availability)
  // The comparison with true turns a missing or odd value from the page into false.
  ipc.createSenderIpcHandler(channels.reportActive, (page, active) => recordingPages.set(page, active === true))
  ipc.createSenderIpcHandler(channels.setPreventSleep, (page, prevent) =>
    services.setPreventSleep(page, prevent === true),
  )
  ipc.createIpcHandler(channels.readCaptureTime, () => readCaptureTime(core))
  ipc.createIpcHandler(channels.isLaptopLidClosed, () => isLaptopLidClosed(core))
  ipc.createIpcHandler(channels.getAudioInputDeviceMetadata, () => getAudioInputDeviceMetadata(core))
  ipc.createIpcHandler(channels.relaunch, () => {
    // False tells the page that nothing was started because a recording is still claimed, be it by
    // this page or another.
    if (recordingPages.isClaimed()) return false
    // Not awaited: true means the relaunch was requested, and a later failure reaches only the
    // log.
    core.relaunch().catch((error) => core.log.warn('recording', 'Relaunch failed', { error: String(error) }))
    return true
  })
}

import type { LocalRecordingHandle } from '../custody/handle'
import { isResumableFailureCode } from '../recording-failure'
import type { PageContext, PageTask } from './page-context'
import { checkCreation, discover, findUnfinishedRecording, runPreparation } from './prepare-page'

/** Replaces the running open or start. Null when nobody is signed in. */
async function beginOperation(page: PageContext, context = {}): Promise<PageTask | null> {
  const owner = page.owners.get() ?? (await page.settledOwner())
  page.counters.operation += 1
  page.running.start = null
  if (owner !== null) return page.beginTask('operation', owner, context)
  await runPreparation(page)
  return null
}

const mayGoOn = (page: PageContext, task: PageTask) => task.isCurrent() && page.ready() !== null

export async function openRecording(page: PageContext, recordingId: string): Promise<void> {
  const task = await beginOperation(page, { recordingId })
  if (task === null) return
  try {
    await runPreparation(page)
    if (!mayGoOn(page, task)) return
    const recording = await page.coordinator.restoreLocalRecording(recordingId, task.owner)
    // One that was discarded in this window is still known, but nothing of it is left.
    if (recording === null || recording.getSnapshot().abandon?.cleared) return
    if (task.isCurrent()) page.show(recording)
  } catch (error) {
    page.block(task, error, 'prepare')
  }
}

/** An interrupted recording is only shown: going on with it is the user's decision. One that failed to start restarts. */
function continueRecording(
  page: PageContext,
  { owner }: PageTask,
  recording: LocalRecordingHandle,
): LocalRecordingHandle | null {
  page.show(recording)
  const { startBlocked, failureCode } = recording.getSnapshot()
  if (startBlocked === null && !isResumableFailureCode(failureCode)) return null
  return page.coordinator.startLocalRecording({ owner, channels: recording.format.channels })
}

async function createRecording(page: PageContext, task: PageTask): Promise<LocalRecordingHandle | null> {
  page.update({ recording: null, starting: true })
  const preparation = page.counters.preparation
  const [channels] = await Promise.all([page.defaultChannels(), checkCreation(page)])
  if (!task.isCurrent() || preparation !== page.counters.preparation || page.ready()?.newRecording !== 'ready')
    return null
  const recording = page.coordinator.startLocalRecording({ owner: task.owner, channels })
  page.show(recording)
  return recording
}

async function runStart(page: PageContext, task: PageTask): Promise<LocalRecordingHandle | null> {
  const findUnfinished = () => findUnfinishedRecording(page, task.owner)
  if (page.ready() === null) await runPreparation(page)
  else if (findUnfinished() === null) {
    page.update({ recording: null, starting: true })
    // Another window may have left one behind since the page was prepared.
    await discover(page)
  }
  if (!mayGoOn(page, task)) return null
  const unfinished = findUnfinished()
  return unfinished ? continueRecording(page, task, unfinished) : createRecording(page, task)
}

/** Resolves with the recording that now captures, or null. */
export async function startRecording(page: PageContext): Promise<LocalRecordingHandle | null> {
  const task = await beginOperation(page)
  if (task === null) return null
  page.running.start = task
  try {
    return await runStart(page, task)
  } catch (error) {
    page.block(task, error, 'start')
    return null
  } finally {
    if (page.running.start === task) {
      page.running.start = null
      if (page.ready()?.starting) page.update({ starting: false })
    }
  }
}

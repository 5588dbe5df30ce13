/*
 * Joins the steps that prepare, open and start recordings into one controller over a shared page
 * context. The steps write their results to `state`, which callers read through `getSnapshot` and
 * `subscribe`. A change of owner, a deselection or a cancel calls `supersede`, after which tasks
 * already running finish without changing the page.
 */
import type { ExportOutcome } from '#shared/ipc/recording-vault'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { createPageContext, type PageContext, type PageControllerOptions } from './page-context'
import { preparePage, recheckUse } from './prepare-page'
import { openRecording, startRecording } from './select-recording'

export type LocalRecordingPageController = ReturnType<typeof createLocalRecordingPageController>

/** The newest recording with audio. It is read without a lease, so another window may be holding it. */
async function findReadOnlyBackup(page: PageContext): Promise<RecordingManifestV1 | null> {
  const owner = await page.settledOwner()
  if (owner === null) return null
  const { recordings } = await page.store.discover(owner)
  const candidates = recordings.filter(({ abandon, audio }) => !abandon && audio.sampleCount > 0)
  // Sorted newest first: creation times 100 and 200 put 200 in front. An empty list gives null
  // through the default.
  const [newest = null] = candidates.sort((a, b) => b.createdAt - a.createdAt)
  // The owner may have changed during the discovery, and then the manifest is withheld.
  return page.isSignedIn(owner) ? newest : null
}

/** Decides which recording the recording page is about, and prepares the machine for starting one. */
export function createLocalRecordingPageController(options: PageControllerOptions) {
  const page = createPageContext(options)
  const { coordinator, state } = page

  page.owners.subscribe(() => {
    if (coordinator.followOwner(page.owners.get())) page.onRecordingCutShort()
    page.supersede()
    // `supersede` leaves the scan slot alone. If it were kept, the new owner's discovery would
    // join the previous owner's scan.
    page.running.scan = null
    // This must come before `preparePage`, which would otherwise see the old ready state and
    // merely recheck it for the previous owner.
    state.set({ kind: 'identity' })
    if (page.wantsPreparation) void preparePage(page)
  })

  coordinator.subscribeLocalRecordings(() => {
    const shown = page.ready()?.recording
    // Handles are compared by identity, so a recording that the coordinator has dropped disappears
    // from the page.
    if (shown && !coordinator.listLocalRecordings(shown.owner).includes(shown)) page.update({ recording: null })
  })

  return {
    getSnapshot: state.get,
    subscribe: state.subscribe,
    prepare: () => preparePage(page),
    recheckUse: () => recheckUse(page),
    open: (recordingId: string) => openRecording(page, recordingId),
    start: () => startRecording(page),

    /** An unfinished recording stays selected. */
    deselect(): void {
      // The comparison with false lets a page without a recording, where the value is undefined,
      // be deselected.
      if (page.ready()?.recording?.getSnapshot().sealed === false) return
      page.supersede()
      page.wantsPreparation = false
      state.set({ kind: 'idle' })
    },

    /** Gives up the running preparation or start. */
    cancel(): void {
      // Superseded work no longer updates the state, so whatever it left pending is settled here.
      // A check in progress becomes "unavailable", which makes the next `prepare` look again.
      page.supersede()
      const ready = page.ready()
      if (state.get().kind === 'preparing') state.set({ kind: 'idle' })
      else if (ready?.newRecording === 'checking') page.update({ newRecording: 'unavailable', starting: false })
      else if (ready?.starting) page.update({ starting: false })
    },

    hasReadOnlyBackup: async () => (await findReadOnlyBackup(page)) !== null,

    async exportReadOnlyBackup(fileName: string, signal?: AbortSignal): Promise<ExportOutcome | null> {
      const backup = await findReadOnlyBackup(page)
      if (backup === null) return null
      const outcome = await page.store.exportAudioToDisk(backup, fileName, signal)
      return page.isSignedIn(backup.owner) ? outcome : null
    },
  }
}

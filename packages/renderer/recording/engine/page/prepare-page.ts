/*
 * Brings a page to "ready" or "blocked" and keeps a ready page up to date, with `preparePage` as
 * the entry that picks how much to do. A full preparation tests the leases, then warms up the
 * machine and restores recordings side by side, and finally chooses what to show. Callers that
 * overlap join the promise in `page.running`. Tasks check that they are still current after
 * waiting, so a superseded one leaves the page alone.
 */
import { withinBudget } from '#shared/async/within-budget'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { LocalRecordingHandle } from '../custody/handle'
import { STORAGE_PROBE_TIMEOUT_MS } from '../limits'
import { isQuotaError } from '../recording-failure'
import { isSelectableRecording, isUnfinishedRecording } from '../snapshot-rules'
import { RecordingStoreUnavailableError } from '../store/store-errors'
import { joinOrRun, type PageContext } from './page-context'
import type { ReadyPageState } from './page-state'
import { scanRecordings, throwIfBlocked } from './recording-scan'

/** The recording that owns capture, or else the one that is waiting to go on. */
export function findUnfinishedRecording(
  { coordinator }: PageContext,
  owner: RecordingOwner,
): LocalRecordingHandle | null {
  // Takes the first unfinished handle in the coordinator's order, and it counts only if no
  // recording is active.
  const unfinished = coordinator
    .listLocalRecordings(owner)
    .find((handle) => isUnfinishedRecording(handle.getSnapshot()))
  return coordinator.getActiveLocalRecording(owner) ?? unfinished ?? null
}

/**
 * An unfinished recording outranks a selectable one that stands later in the list. With neither,
 * the result is null.
 */
function chooseRecording(page: PageContext, owner: RecordingOwner): LocalRecordingHandle | null {
  const latest = page.coordinator
    .listLocalRecordings(owner)
    .findLast((handle) => isSelectableRecording(handle.getSnapshot()))
  return findUnfinishedRecording(page, owner) ?? latest ?? null
}

/** Restores the recordings on disk. Throws when any could not be restored, or is being recorded in another window. */
export async function discover(page: PageContext): Promise<void> {
  const owner = await page.settledOwner()
  // The check stands outside the joined work, so each caller sharing one scan gets its own throw.
  if (owner !== null) throwIfBlocked(await joinOrRun(page.running, 'scan', () => scanRecordings(page, owner)))
}

/**
 * A failed check ends up in the ready state instead of rejecting, so callers may leave the promise
 * unawaited.
 */
export function checkCreation(page: PageContext): Promise<void> {
  return joinOrRun(page.running, 'creationCheck', async () => {
    const owner = page.ready()?.owner
    if (owner === undefined) return
    // The counter is read, not raised: the check belongs to the current preparation and goes stale
    // with it.
    const { origin, isCurrent } = page.beginTask('preparation', owner)
    page.update({ newRecording: 'checking', creationFault: undefined, creationIssue: undefined })
    try {
      const newRecording = await page.checkCreation(owner)
      if (isCurrent()) page.update({ newRecording })
    } catch (error) {
      if (!isCurrent()) return
      const details = {
        scope: 'local:creation-capabilities',
        fingerprint: ['domain', 'creation-capabilities'],
      } as const
      const creationFault = page.reporter.report(error, { origin, ...details })
      page.update({
        newRecording: 'unavailable',
        creationFault,
        creationIssue: isQuotaError(error) ? 'quota-exceeded' : undefined,
      })
    }
  })
}

async function warmUp(page: PageContext): Promise<void> {
  const outcome = await withinBudget(page.warmUp(), STORAGE_PROBE_TIMEOUT_MS)
  if (outcome.kind === 'failed') throw outcome.error
  // Unless the warm-up failed outright, the storage state decides. Storage that is ready lets the
  // preparation go on even if other probes have used up the time.
  const { kind } = page.coordinator.getSnapshot().storage
  if (kind === 'probing') throw new Error('Recording preparation timed out')
  if (kind !== 'ready') throw new Error('Recording storage is unavailable')
}

async function prepareFor(page: PageContext, owner: RecordingOwner): Promise<void> {
  const { coordinator, store, state } = page
  // Kept before "preparing" overwrites it, so that a repeated failure can continue the fault of an
  // earlier blocked state.
  const before = state.get()
  // Raised before the task is made, since the task remembers the present value. Going from 3 to 4,
  // the new task holds 4 and those holding 3 are stale.
  page.counters.preparation += 1
  const task = page.beginTask('preparation', owner)
  state.set({ kind: 'preparing' })
  try {
    // A round trip that proves that the vault grants leases.
    await store.acquire(`local-${crypto.randomUUID()}`).then((release) => release())
    // The default channels are asked for only after the warm-up has succeeded. A failure on either
    // side blocks the page.
    const [defaultChannels] = await Promise.all([warmUp(page).then(page.defaultChannels), discover(page)])
    if (!task.isCurrent()) return
    // The coordinator is busy, but not with a recording of this owner, so the page is blocked as
    // in use.
    if (coordinator.getSnapshot().phase.kind !== 'idle' && coordinator.getActiveLocalRecording(owner) === null) {
      throw new RecordingStoreUnavailableError('in-use')
    }
    const recording = chooseRecording(page, owner)
    // An existing recording already has its format, so its channels take precedence over the
    // default.
    const channels = recording?.format.channels ?? defaultChannels
    const starting = page.running.start !== null && recording === null
    state.set({ kind: 'ready', owner, channels, recording, newRecording: 'checking', starting })
    // Not awaited: the page is ready at once, and `newRecording` changes from "checking" when the
    // answer arrives.
    void checkCreation(page)
  } catch (error) {
    page.block(task, error, 'prepare', before)
  }
}

/** Brings the page to "ready" or "blocked", unless nobody is signed in. */
export async function runPreparation(page: PageContext): Promise<void> {
  // Set before the wait, so that an owner who turns up meanwhile triggers a preparation.
  page.wantsPreparation = true
  if (page.owners.get() === null) {
    page.state.set({ kind: 'identity' })
    await page.owners.settle()
  }
  const owner = page.owners.get()
  // All three may have changed during the wait: nobody signed in, `deselect` withdrew the wish, or
  // the owner subscription has already made the page ready.
  if (owner === null || !page.wantsPreparation || page.ready() !== null) return
  await joinOrRun(page.running, 'preparation', () => prepareFor(page, owner))
}

/** Prepares a page again whose recording another window had, once that has let go of it. Until then nothing changes. */
export async function recheckUse(page: PageContext): Promise<void> {
  const before = page.state.get()
  // Any rejection counts as not free, whether the recording is in use or its restore failed.
  const isFree = await discover(page).then(
    () => true,
    () => false,
  )
  // Each change of state stores a new object, so an identical one means that nothing else has
  // moved the page on.
  if (isFree && page.state.get() === before) await runPreparation(page)
}

function needsRecheck({ newRecording, creationIssue, recording }: ReadyPageState): boolean {
  const shown = recording?.getSnapshot()
  return Boolean(
    newRecording === 'unavailable' ||
      creationIssue ||
      shown?.startBlocked ||
      shown?.failureCode === 'storage-unavailable',
  )
}

async function recheck(page: PageContext, owner: RecordingOwner): Promise<void> {
  const task = page.beginTask('preparation', owner)
  try {
    await discover(page)
    if (!task.isCurrent()) return
    // Only an empty page is filled; a recording already shown is not replaced. If the page is no
    // longer ready, the comparison yields undefined and nothing is chosen.
    const found = page.ready()?.recording === null ? chooseRecording(page, owner) : null
    if (found) page.show(found)
    await checkCreation(page)
  } catch (error) {
    page.block(task, error, 'prepare')
  }
}

export async function preparePage(page: PageContext): Promise<void> {
  // A request during a start is dropped, not queued. A change of owner gets past this because
  // `supersede` clears the slot first.
  if (page.running.start !== null) return
  const ready = page.ready()
  if (ready === null) await runPreparation(page)
  else if (needsRecheck(ready)) await recheck(page, ready.owner)
  else void checkCreation(page)
}

/*
 * Joins one note's obligation reducer to the identity, the obligation index, the manifests on disk
 * and the live writer. Inputs become events for `dispatch`, which stores the new state, publishes
 * a view when the phase changed and queues the effects the reducer asked for. `runEffect` carries
 * those out and sends the results back as further events, most of them tagged with the epoch they
 * started in. The state, the live writer and the remote note are closure variables that can change
 * during any await, so code after an await has to check them again.
 */
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { LocalCustodyBroadcastMessage } from '#shared/recording-domain/custody/custody-messages'
import type { ComparableNote } from '#shared/recording-domain/publication/content-difference'
import { normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import { assertNever } from '#shared/state/assert-never'
import { createDisposables, type Off } from '#shared/state/disposables'
import type { LiveWriter, LiveWriterSource } from '../engine/custody/live-observation'
import type { RecordingIdentity, recordingIdentitySource } from '../engine/recording-identity'
import { createNoteObligationState, noteObligationReducer } from './obligation-machine'
import {
  type ObligationEffect,
  type ObligationEvent,
  observationOf,
  type Scan,
  type ScopeMode,
} from './obligation-state'
import { projectNoteObligationView } from './obligation-view'
import { discoverOverlay, hydrateIndex, type OverlayStorage, resolveNoteOverlayScope } from './overlay-discovery'

export interface OverlayControllerOptions extends OverlayStorage {
  /** Normalized. */
  readonly noteId: string
  readonly identities: typeof recordingIdentitySource
  /** Reads the note from the backend. */
  fetchFreshNote(): Promise<ComparableNote>
}

/** Feeds one note's obligation machine and runs its effects. Nothing happens before `start` or after its undo. */
export function createNoteLocalRecordingOverlay(options: OverlayControllerOptions) {
  const { noteId, identities, index, report } = options
  const isUsable = (identity: RecordingIdentity | null): identity is RecordingIdentity =>
    identity !== null && identities.isComplete(identity)

  // An incomplete identity yields null without asking the source. The writer's note id is
  // normalized first because `noteId` already is, and a raw id could miss its match.
  function findLiveWriter(identity: RecordingIdentity | null): LiveWriter | null {
    const writers = isUsable(identity) ? (index.getLiveWriterSource()?.listForOwner(identity) ?? []) : []
    return writers.find((writer) => normalizeCustodyNoteId(writer.getObservation().noteId) === noteId) ?? null
  }

  // The order decides: a live writer wins over whatever the index says. An incomplete identity
  // goes to `hydrate-index` because `hydrate` is the step that completes it.
  function scopeOf(identity: RecordingIdentity | null): ScopeMode {
    const recordingId = findLiveWriter(identity)?.recordingId
    if (recordingId !== undefined) return { kind: 'flush-live', recordingId }
    if (identity === null) return 'clear'
    return isUsable(identity) ? resolveNoteOverlayScope(options, { owner: identity, noteId }) : 'hydrate-index'
  }

  const identity = identities.get()
  let live = findLiveWriter(identity)
  const liveObservation = live?.getObservation() ?? null
  // Creation only queues the first effects. They wait in `queued` until `start` runs them.
  let { state, effects: queued } = createNoteObligationState({
    noteId,
    identity,
    liveObservation,
    scopeMode: scopeOf(identity),
  })
  const snapshot = createExternalStore({ view: projectNoteObligationView(state), live })
  let remoteNote: ComparableNote | null = null
  let isStarted = false
  let latestIndexRequest = 0
  let followedSource: LiveWriterSource | null = null
  let stopFollowingSource: Off | undefined
  let stopFollowingLive: Off | undefined

  function dispatch(event: ObligationEvent): void {
    const next = noteObligationReducer(state, event)
    // Compared by reference: a reducer step that returns the same phase object publishes nothing,
    // though its state and effects are still taken over.
    const hasChanged = next.state.phase !== state.phase
    state = next.state
    if (hasChanged) snapshot.set({ view: projectNoteObligationView(state), live })
    queued = [...queued, ...next.effects]
    if (isStarted) runQueued()
  }

  function runQueued(): void {
    const effects = queued
    // Emptied before the loop, because an effect can dispatch before its first await and so enter
    // this method again. With the old queue still in place, the same effects would run twice.
    queued = []
    for (const effect of effects) runEffect(effect).catch(report)
  }

  function observeLive(): void {
    if (live) dispatch({ type: 'observation-received', observation: live.getObservation(), remoteNote })
  }

  async function hydrate(owner: RecordingIdentity, scan: Scan): Promise<void> {
    if (identities.isComplete(owner)) {
      return dispatch({ type: 'index-hydrated', ...scan, outcome: await hydrateIndex(options, { owner, noteId }) })
    }
    // A failed completion is reported and leaves `completed` undefined, so the scan ends as clear
    // below. If the epoch moved on meanwhile, the completed identity is dropped too, as it belongs
    // to an earlier account.
    const completed = await identities.complete(owner).catch(report)
    if (completed && scan.epoch === state.epoch) changeAccount(completed)
    else dispatch({ type: 'index-hydrated', ...scan, outcome: { kind: 'clear' } })
  }

  async function discover(owner: RecordingIdentity, scan: Scan, recordingIds: readonly string[]): Promise<void> {
    const found = await discoverOverlay(options, { owner, noteId }, recordingIds)
    if (found.kind === 'found') {
      for (const observation of found.observations)
        dispatch({ type: 'observation-received', ...scan, observation, remoteNote })
    } else if (found.kind === 'corrupt')
      dispatch({ type: 'discovery-corrupt-released', ...scan, recordingId: found.recordingId })
    else if (found.kind === 'failed') dispatch({ type: 'discovery-failed', ...scan, retryable: true })
    else dispatch({ type: 'discovery-settled-clear', ...scan })
  }

  async function flushLive(scan: Scan): Promise<void> {
    // The writer can be gone by the time the effect runs. The scan is then settled here, as there
    // is nothing to flush.
    if (live === null) return dispatch({ type: 'discovery-settled-clear', ...scan })
    // What cannot be written still shows, and the recording reports the failure.
    await live.flushContent().catch(() => {})
    observeLive()
  }

  async function runEffect(effect: ObligationEffect): Promise<void> {
    const { identity: owner, epoch } = state
    // Drops effects queued for an earlier account: one with epoch 3 does nothing once the state is
    // at epoch 4. Effects without an epoch need only an identity.
    if (owner === null || ('epoch' in effect && effect.epoch !== epoch)) return
    switch (effect.type) {
      case 'hydrate-index':
        return hydrate(owner, { epoch, scanId: effect.scanId })
      case 'discover':
        return discover(owner, { epoch, scanId: effect.scanId }, effect.recordingIds)
      case 'flush-live-handle':
        return flushLive({ epoch, scanId: effect.scanId })
      case 'request-readback':
        // Both handlers go into one `then`, so an error thrown while the fresh note is dispatched
        // reaches `report` and does not pass for a failed readback.
        return options.fetchFreshNote().then(
          (fresh) => dispatch({ type: 'remote-note-updated', remoteNote: fresh, settledTicketId: effect.ticketId }),
          () => dispatch({ type: 'readback-failed', epoch, ticketId: effect.ticketId }),
        )
      case 'clear-corrupt-overlay':
        return index.clearOverlayObligation(owner, effect.recordingId)
      default:
        return assertNever(effect)
    }
  }

  // Serves as the source's listener and is also called directly. It looks up the writer by
  // `state.identity`, so an account change must be dispatched before this runs.
  function followLive(): void {
    const source = index.getLiveWriterSource()
    // The source is subscribed to again only when it is another object, while the writer
    // subscription below is renewed on every call.
    if (source !== followedSource) {
      stopFollowingSource?.()
      followedSource = source
      stopFollowingSource = source?.subscribe(followLive)
    }
    stopFollowingLive?.()
    live = findLiveWriter(state.identity)
    stopFollowingLive = live?.subscribe(observeLive)
    // Observes at once, since changes made before the subscription were not announced to this
    // controller.
    observeLive()
  }

  function changeAccount(next: RecordingIdentity | null): void {
    // Set before the dispatch, because the snapshot published there carries `live` next to the
    // view.
    live = findLiveWriter(next)
    dispatch({ type: 'account-changed', identity: next, nextScopeMode: scopeOf(next) })
    if (isStarted) followLive()
  }

  function followIdentity(): void {
    const next = identities.get()
    // Owners are compared by key, so a new identity object for the same owner changes nothing.
    // Null stays null and thus differs from a key, which makes signing in or out count as a
    // change.
    const keyOf = (known: RecordingIdentity | null) => known && identities.ownerKey(known)
    if (keyOf(next) !== keyOf(state.identity)) changeAccount(next)
  }

  async function readIndex(facts: { confirmedRecordingId?: string; authoritativeReconcile?: boolean }): Promise<void> {
    const { identity: owner, epoch } = state
    if (!isUsable(owner) || live !== null) return
    // Lets only the newest read report: if request 1 ends after request 2 has begun, the counter
    // is 2 and the result of 1 is dropped.
    const request = ++latestIndexRequest
    const outcome = await hydrateIndex(options, { owner, noteId })
    const overlayRecordingIds = outcome.kind === 'overlay' ? outcome.recordingIds : []
    // A transient error also gives an empty id list, so `indexVerifiedClear` tells the reducer
    // whether that emptiness is proven.
    const update = { epoch, overlayRecordingIds, indexVerifiedClear: outcome.kind === 'clear', remoteNote }
    // `live` is checked a second time because a writer may have appeared during the read, and its
    // own observations take precedence over the index.
    if (request === latestIndexRequest && live === null) dispatch({ type: 'index-updated', ...update, ...facts })
  }

  function onIndexChange(message?: LocalCustodyBroadcastMessage): void {
    // Messages about another owner are ignored. A call without a message is a plain index change
    // and leads to a new read.
    if (!isUsable(state.identity) || (message && message.ownerKey !== identities.ownerKey(state.identity))) return
    if (index.getLiveWriterSource() !== followedSource) followLive()
    if (message?.type === 'writer-dirty') {
      const { recordingId, titleDirty: title, memoIds, baseRevision = 0 } = message
      if (message.noteId === noteId && live === null)
        dispatch({ type: 'writer-dirty', recordingId, title, memoIds, baseRevision })
    } else if (message?.type === 'manifest-committed') {
      // A commit without a note id is matched by the recording whose observation the state holds.
      const isOurs = message.noteId
        ? message.noteId === noteId
        : message.recordingId === observationOf(state)?.recordingId
      // The recording counts as confirmed only when the commit leaves no overlay.
      if (isOurs) void readIndex({ confirmedRecordingId: message.overlay ? undefined : message.recordingId })
    } else void readIndex({ authoritativeReconcile: message?.type === 'owner-reconciled' })
  }

  function stop(): void {
    isStarted = false
    // Forgotten so that a later `start` subscribes again even if the source is the same object.
    followedSource = null
    stopFollowingSource?.()
    stopFollowingLive?.()
  }

  return {
    getSnapshot: snapshot.get,
    subscribe: snapshot.subscribe,

    start(): Off {
      // Runs before `isStarted` is set: an account change since creation then only updates the
      // state and the queue, and the two calls below run the effects and subscribe once.
      followIdentity()
      isStarted = true
      runQueued()
      followLive()
      // The index may have changed since the first render.
      if (state.phase.kind === 'clear' && scopeOf(state.identity) !== 'clear') void readIndex({})
      return createDisposables(stop, identities.subscribe(followIdentity), index.subscribe(onIndexChange)).dispose
    },

    /** Takes the copy of the note that the window shows. */
    setNote(note: ComparableNote): void {
      remoteNote = note
      dispatch({ type: 'remote-note-updated', remoteNote })
    },

    retry(): void {
      const mode = scopeOf(state.identity)
      live?.retrySync()
      // A retry turns `clear` into `hydrate-index`, so that it reads the index again and does not
      // rest on what memory holds.
      dispatch({ type: 'retry-discovery', mode: mode === 'clear' ? 'hydrate-index' : mode })
      dispatch({ type: 'retry-readback' })
    },
  }
}

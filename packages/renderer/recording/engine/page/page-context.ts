import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { sameRecordingOwner } from '#renderer/foundation/session/same-recording-owner'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { Off } from '#shared/state/disposables'
import type { LocalCustodyCoordinator } from '../custody/coordinator'
import type { RecordingCreationCheck } from '../custody/creation-check'
import type { LocalRecordingHandle } from '../custody/handle'
import type { FaultOrigin } from '../faults/fault-origin'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { RecordingStoreUnavailableError } from '../store/store-errors'
import type { LocalRecordingStore } from '../store/vault-recording-store'
import type { LocalRecordingPageState, ReadyPageState } from './page-state'
import type { Unrestored } from './recording-scan'

export interface PageControllerOptions {
  readonly coordinator: LocalCustodyCoordinator
  readonly store: LocalRecordingStore
  readonly reporter: RecordingFaultReporter
  readonly checkCreation: RecordingCreationCheck
  readonly owners: {
    get(): RecordingOwner | null
    subscribe(listener: () => void): Off
    /** Finds out who is signed in, if that can be done. It never rejects. */
    settle(): Promise<void>
  }
  /** Probes the storage, the devices and system audio. The results arrive in the session. */
  warmUp(): Promise<void>
  defaultChannels(): Promise<PcmChannels>
  /** The session has ended in the middle of a recording. */
  onRecordingCutShort(): void
}

/** Work for one owner. A task that is no longer current runs to its end, but changes and reports nothing. */
export interface PageTask {
  readonly owner: RecordingOwner
  readonly origin: FaultOrigin
  isCurrent(): boolean
}

export type PageContext = ReturnType<typeof createPageContext>

/** The state that the page controller's steps share. */
export function createPageContext(options: PageControllerOptions) {
  const { owners, reporter } = options
  const state = createExternalStore<LocalRecordingPageState>({ kind: 'identity' })
  const isSignedIn = (owner: RecordingOwner) => sameRecordingOwner(owner, owners.get())
  /** "preparation" is raised by every preparation, "operation" by every open and start. */
  const counters = { preparation: 0, operation: 0 }
  const running = {
    preparation: null as Promise<void> | null,
    creationCheck: null as Promise<void> | null,
    scan: null as Promise<Unrestored[]> | null,
    start: null as PageTask | null,
  }

  function ready(): ReadyPageState | null {
    const current = state.get()
    return current.kind === 'ready' ? current : null
  }

  /** Does nothing unless the page is ready. */
  function update(change: Partial<ReadyPageState>): void {
    const current = ready()
    if (current) state.set({ ...current, ...change })
  }

  return {
    ...options,
    state,
    counters,
    running,
    isSignedIn,
    ready,
    update,
    /** Set by every preparation, so that one follows by itself once the owner is known or has changed. */
    wantsPreparation: false,

    show: (recording: LocalRecordingHandle) =>
      update({ recording, channels: recording.format.channels, starting: false }),

    async settledOwner(): Promise<RecordingOwner | null> {
      if (owners.get() === null) await owners.settle()
      return owners.get()
    },

    /** The task is current while the counter keeps its present value and the owner stays signed in. */
    beginTask(counter: keyof typeof counters, owner: RecordingOwner, context = {}): PageTask {
      const value = counters[counter]
      const isCurrent = () => counters[counter] === value && isSignedIn(owner)
      return { owner, isCurrent, origin: reporter.captureOrigin(context, owner, isCurrent) }
    },

    /** Makes every running task stale. */
    supersede(): void {
      counters.preparation += 1
      counters.operation += 1
      running.preparation = running.creationCheck = running.start = null
    },

    /** A repeated failure continues the fault of the blocked state before it. */
    block(task: PageTask, error: unknown, step: 'prepare' | 'start', before = state.get()): void {
      if (!task.isCurrent()) return
      if (error instanceof RecordingStoreUnavailableError) {
        state.set({ kind: 'blocked', reason: error.reason })
        return
      }
      const fault = reporter.report(error, {
        origin: task.origin,
        fault: before.kind === 'blocked' ? before.fault : undefined,
        scope: `local:${step}`,
        fingerprint: ['domain', `local-${step}`],
      })
      state.set({ kind: 'blocked', reason: 'resources', fault })
    },
  }
}

/** Starts the work unless it is running already, in which case the caller joins it. */
export function joinOrRun<Slot extends string, Result>(
  running: Record<NoInfer<Slot>, Promise<Result> | null>,
  slot: Slot,
  work: () => Promise<Result>,
): Promise<Result> {
  const promise: Promise<Result> =
    running[slot] ??
    work().finally(() => {
      if (running[slot] === promise) running[slot] = null
    })
  running[slot] = promise
  return promise
}

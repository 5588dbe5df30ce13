import { createExternalStore, type ReadableStore } from '#renderer/foundation/browser/external-store'
import type { LocalCustodyCoordinator } from './custody/coordinator'
import type { LocalRecordingPageController } from './page/page-controller'

export interface RecordingSource {
  readonly host: LocalCustodyCoordinator
  readonly page: LocalRecordingPageController
}

const source = createExternalStore<RecordingSource | null>(null)

/** The page's recording runtime, or null until somebody has created it. Importing this does not load the runtime. */
export const recordingSourceStore: ReadableStore<RecordingSource | null> = {
  getSnapshot: source.get,
  subscribe: source.subscribe,
}

export const publishRecordingSource = source.set

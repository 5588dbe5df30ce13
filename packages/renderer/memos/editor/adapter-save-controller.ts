import { isSameText, type MemoValue } from '#renderer/data/drafts/note-draft'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { type MemoSaveController, type MemoSaveSnapshot, SAVE_DELAY_MS } from './memo-save-state'

/** The longest that typed text is only in the editor. */
const KEEP_DELAY_MS = 250

export interface CapturedMemo {
  readonly version: number
  readonly color: string | null
}

/** Takes the place of drafts and backend for the memos of a recording, which exists only on this machine. */
export interface MemoEditorInputAdapter {
  readonly drafts: {
    capture(memoId: string, read: () => MemoValue | null): CapturedMemo
    release(memoId: string): void
  }
  save(memoId: string, content: string, captured: CapturedMemo): Promise<string>
}

interface AdapterSaveOptions {
  readonly adapter: MemoEditorInputAdapter
  readonly memoId: string
  readonly serverValue: MemoValue
  readonly isNew: boolean
}

export function createAdapterSaveController({ adapter, memoId, ...memo }: AdapterSaveOptions): MemoSaveController {
  const store = createExternalStore<MemoSaveSnapshot>({
    state: 'idle',
    value: memo.serverValue,
    textVersion: 0,
    isNew: memo.isNew,
    hasFailed: false,
    holdsWork: false,
    recovery: null,
  })
  const update = (change: Partial<MemoSaveSnapshot>) => store.set({ ...store.get(), ...change })
  let readContent: (() => string) | null = null
  /** Set while there is a change that has not been saved. */
  let captured: CapturedMemo | null = null
  let running: Promise<boolean> | null = null
  let keepTimer: ReturnType<typeof setTimeout> | undefined
  let saveTimer: ReturnType<typeof setTimeout> | undefined

  /** Null for a new memo that is still blank. */
  function read(): MemoValue | null {
    const { value, isNew } = store.get()
    const content = readContent?.() ?? value.content
    return isNew && content.trim() === '' ? null : { ...value, content }
  }

  function markChanged(): void {
    captured = adapter.drafts.capture(memoId, read)
    if (store.get().state !== 'dirty') update({ state: 'dirty', holdsWork: true })
    keepTimer ??= setTimeout(keep, KEEP_DELAY_MS)
    clearTimeout(saveTimer)
    saveTimer = setTimeout(() => void flush(), SAVE_DELAY_MS)
  }

  /** Stores what somebody types without a pause. The save that follows the pause shows the outcome. */
  function keep(): void {
    keepTimer = undefined
    const value = read()
    if (captured === null || running !== null || value === null) return
    adapter.save(memoId, value.content, captured).catch(() => {})
    // From now on an emptied memo must be saved, too.
    update({ isNew: false })
  }

  function stopTimers(): void {
    clearTimeout(saveTimer)
    clearTimeout(keepTimer)
    keepTimer = undefined
  }

  function discard(): void {
    stopTimers()
    captured = null
    readContent = null
    adapter.drafts.release(memoId)
    update({ state: 'idle', hasFailed: false, holdsWork: false })
  }

  async function saveChanges(): Promise<boolean> {
    try {
      for (let version = captured; version !== null; version = captured) {
        const value = read()
        if (value === null) {
          discard()
          return true
        }
        readContent = null
        update({ state: store.get().isNew ? 'creating' : 'updating', value })
        await adapter.save(memoId, value.content, version)
        if (captured === version) captured = null
        update({ isNew: false })
      }
      update({ state: 'synced', hasFailed: false, holdsWork: false })
      return true
    } catch (error) {
      reportActionFailure(error, 'memo-save', { memoId })
      update({ state: 'error', hasFailed: true })
      return false
    }
  }

  async function flush(): Promise<boolean> {
    stopTimers()
    const value = read()
    if (readContent !== null && value !== null) update({ value })
    if (captured === null) return true
    running ??= saveChanges().finally(() => {
      running = null
    })
    return running
  }

  return {
    getSnapshot: store.get,
    subscribe: store.subscribe,
    flush,
    discard,
    start: () => () => void flush().then(() => adapter.drafts.release(memoId)),
    edit(next) {
      readContent = next
      markChanged()
    },
    change(change) {
      update({ value: { ...store.get().value, ...change } })
      markChanged()
    },
    acceptServerValue(value) {
      if (value === null || captured !== null) return
      const { value: shown, textVersion } = store.get()
      update({ value, isNew: false, textVersion: isSameText(value, shown) ? textVersion : textVersion + 1 })
    },
    async remove(remove) {
      await flush()
      await remove(!store.get().isNew)
      discard()
    },
    // The adapter keeps one version only, so there is nothing to recover.
    choose() {},
    dismissAlternatives() {},
    retryPersist() {},
  }
}

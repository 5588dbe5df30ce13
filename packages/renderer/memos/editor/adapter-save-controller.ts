import { isSameText, type MemoValue } from '#renderer/data/drafts/note-draft'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import type { MemoSaveController, MemoSaveSnapshot } from './memo-save-state'

/** The longest that typed text is only in the editor. A save this close behind the keys needs no state of its own. */
const SAVE_DELAY_MS = 250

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
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Null for a new memo that is still blank. */
  function read(): MemoValue | null {
    const { value, isNew } = store.get()
    const content = readContent?.() ?? value.content
    return isNew && content.trim() === '' ? null : { ...value, content }
  }

  function markChanged(): void {
    captured = adapter.drafts.capture(memoId, read)
    if (!store.get().holdsWork) update({ holdsWork: true })
    timer ??= setTimeout(() => void flush(), SAVE_DELAY_MS)
  }

  function stopTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function discard(): void {
    stopTimer()
    captured = null
    readContent = null
    adapter.drafts.release(memoId)
    update({ state: 'idle', hasFailed: false, holdsWork: false })
  }

  async function flush(): Promise<boolean> {
    stopTimer()
    const version = captured
    if (version === null) return true
    const value = read()
    if (value === null) {
      discard()
      return true
    }
    readContent = null
    update({ value, isNew: false })
    try {
      await adapter.save(memoId, value.content, version)
    } catch (error) {
      reportActionFailure(error, 'memo-save', { memoId })
      update({ state: 'error', hasFailed: true })
      return false
    }
    if (captured !== version) return flush()
    captured = null
    update({ state: 'synced', hasFailed: false, holdsWork: false })
    return true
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

import { createExternalStore } from '#renderer/foundation/browser/external-store'

export interface SuggestionState {
  readonly active: boolean
  /** Whether the menu was asked for. Otherwise Enter belongs to the text until the user has moved into the menu. */
  readonly isAsked: boolean
  readonly query: string
  /** The element around the typed trigger text. */
  readonly anchorEl: Element | null
}

type SuggestionKeyHandler = (event: KeyboardEvent) => boolean

/** What a menu sees of a trigger such as "/" or ":". */
export interface SuggestionStore<Item> {
  getState(): SuggestionState
  subscribe(listener: () => void): () => void
  commit(item: Item): void
  setKeyHandler(handler: SuggestionKeyHandler | null): void
}

/** What the trigger's plugin uses to drive the store. */
export interface SuggestionController<Item> {
  readonly store: SuggestionStore<Item>
  set(state: SuggestionState): void
  bindCommit(commit: (item: Item) => void): void
  clearCommit(): void
  keyHandler(): SuggestionKeyHandler | null
}

export const INACTIVE_SUGGESTION: SuggestionState = { active: false, isAsked: false, query: '', anchorEl: null }

/** Above the lists and the table, which also bind Enter and Tab. */
export const SUGGESTION_PRIORITY = 1100

export function createSuggestionController<Item>(): SuggestionController<Item> {
  const state = createExternalStore(INACTIVE_SUGGESTION)
  let boundCommit: ((item: Item) => void) | null = null
  let keyHandler: SuggestionKeyHandler | null = null

  return {
    store: {
      getState: state.get,
      subscribe: state.subscribe,
      commit: (item) => boundCommit?.(item),
      setKeyHandler(handler) {
        keyHandler = handler
      },
    },
    set: state.set,
    bindCommit(commit) {
      boundCommit = commit
    },
    clearCommit() {
      boundCommit = null
    },
    keyHandler: () => keyHandler,
  }
}

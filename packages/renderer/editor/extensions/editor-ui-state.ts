import { type Command, Extension } from '@tiptap/core'

const INITIAL_STATE = {
  aiGenerationIsSelection: false,
  aiGenerationIsLoading: false,
  aiGenerationHasMessage: false,
  aiGenerationActive: false,
  commentInputVisible: false,
  lockDragHandle: false,
  isDragging: false,
  /** Grows by one for each request to open the link popover. */
  linkPopoverOpenTick: 0,
}

type EditorUiState = typeof INITIAL_STATE

declare module '@tiptap/core' {
  interface Storage {
    memoEditorUiState: EditorUiState
  }
  interface Commands<ReturnType> {
    memoEditorUiState: {
      aiGenerationSetIsSelection: (value: boolean) => ReturnType
      aiGenerationSetIsLoading: (value: boolean) => ReturnType
      aiGenerationHasMessage: (value: boolean) => ReturnType
      aiGenerationShow: () => ReturnType
      aiGenerationHide: () => ReturnType
      commentInputShow: () => ReturnType
      commentInputHide: () => ReturnType
      setLockDragHandle: (value: boolean) => ReturnType
      setIsDragging: (value: boolean) => ReturnType
      resetUiState: () => ReturnType
      requestLinkPopoverOpen: () => ReturnType
    }
  }
}

/** Flags that belong to the editor but not to its document: they cause no update and no undo step. */
export const memoEditorUiState = Extension.create<unknown, EditorUiState>({
  name: 'memoEditorUiState',

  addStorage: () => ({ ...INITIAL_STATE }),

  addCommands() {
    const set =
      (change: Partial<EditorUiState>): Command =>
      ({ dispatch }) => {
        if (dispatch) Object.assign(this.storage, change)
        return true
      }
    return {
      aiGenerationSetIsSelection: (value) => set({ aiGenerationIsSelection: value }),
      aiGenerationSetIsLoading: (value) => set({ aiGenerationIsLoading: value }),
      aiGenerationHasMessage: (value) => set({ aiGenerationHasMessage: value }),
      aiGenerationShow: () => set({ aiGenerationActive: true }),
      aiGenerationHide: () => set({ aiGenerationActive: false }),
      commentInputShow: () => set({ commentInputVisible: true }),
      commentInputHide: () => set({ commentInputVisible: false }),
      setLockDragHandle: (value) => set({ lockDragHandle: value }),
      setIsDragging: (value) => set({ isDragging: value }),
      resetUiState: () => set({ ...INITIAL_STATE, linkPopoverOpenTick: this.storage.linkPopoverOpenTick }),
      requestLinkPopoverOpen: () => set({ linkPopoverOpenTick: this.storage.linkPopoverOpenTick + 1 }),
    }
  },
})

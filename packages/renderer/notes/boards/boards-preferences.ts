import { createStoredSetting } from '#renderer/foundation/stored-setting'

const BOARDS_VIEW_MODES = ['list', 'masonry', 'split'] as const
export type BoardsViewMode = (typeof BOARDS_VIEW_MODES)[number]

export const boardsViewMode = createStoredSetting<BoardsViewMode>({
  key: 'tessaloom.boards.view-mode',
  parse: (stored) => BOARDS_VIEW_MODES.find((mode) => mode === stored),
  fallback: 'split',
})

/** One of `NOTE_SORT_MODE`, or whatever number another version stored. */
export const boardsSortMode = createStoredSetting<number>({
  key: 'tessaloom.boards.sort-mode',
  parse: (stored) => (typeof stored === 'number' && Number.isFinite(stored) ? stored : undefined),
  fallback: 1,
})

import type { NavigateOptions } from '@tanstack/react-router'

/** Slot: where "New Note" leads, from the create menu and from the tray. The menu does not offer it while this is null. */
export const newNoteTarget: (() => NavigateOptions) | null = null

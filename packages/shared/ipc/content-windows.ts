import type { platformChannels } from './channels'

/** A note or a chat that has a window of its own. */
export interface ContentWindowTarget {
  readonly kind: 'note' | 'chat'
  readonly id: string
}

/** What a page knows of the detached windows when it starts. */
export interface ContentWindowSeed {
  readonly windowId: string
  readonly target: ContentWindowTarget | null
  readonly locations: readonly { readonly windowId: string; readonly target: ContentWindowTarget }[]
}

export interface ContentWindowReads {
  [platformChannels.contentWindows.getSync]: ContentWindowSeed
}

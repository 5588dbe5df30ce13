export interface CaptionFollowState {
  readonly following: boolean
  /** Present while the scroll bar is held. */
  readonly drag: { readonly startTop: number } | null
}

export type CaptionFollowEvent =
  | { readonly type: 'pause' | 'follow-latest' }
  | { readonly type: 'scroll'; readonly movingDown: boolean; readonly nearBottom: boolean }
  | { readonly type: 'drag-start'; readonly top: number }
  | { readonly type: 'drag-end'; readonly top: number; readonly nearBottom: boolean }

export const FOLLOWING: CaptionFollowState = { following: true, drag: null }

/** `snap` asks for a jump to the newest caption. Only the user's own gestures stop the following, never a scroll. */
export function reduceCaptionFollow(
  state: CaptionFollowState,
  event: CaptionFollowEvent,
): { state: CaptionFollowState; snap: boolean } {
  switch (event.type) {
    case 'pause':
      return { state: { ...state, following: false }, snap: false }
    case 'follow-latest':
      return { state: FOLLOWING, snap: true }
    case 'scroll':
      if (state.drag !== null || state.following) return { state, snap: state.drag === null }
      return { state: event.movingDown && event.nearBottom ? FOLLOWING : state, snap: false }
    case 'drag-start':
      return { state: { ...state, drag: { startTop: event.top } }, snap: false }
    case 'drag-end': {
      if (state.drag === null) return { state, snap: false }
      const following = event.top > state.drag.startTop && event.nearBottom
      return { state: { following, drag: null }, snap: following }
    }
  }
}

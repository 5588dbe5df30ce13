import type { platformChannels } from './channels'

/** Whether a window is visible (shown and not minimised), and whether it has the focus. */
export interface WindowState {
  readonly visible: boolean
  readonly focused: boolean
}

export interface WindowStateReads {
  [platformChannels.notification.getWindowStateSync]: WindowState
}

export interface WindowStatePushes {
  [platformChannels.notification.windowStateChanged]: WindowState
}

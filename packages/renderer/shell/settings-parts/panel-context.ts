import { createContext, useContext } from 'react'

/** What the panel tells the section inside it. */
export interface SettingsPanelValue {
  /** The title in the panel's header. */
  readonly title: string | null
  /** The header element that holds actions. */
  readonly headerActions: HTMLElement | null
  /** Grows with each request to point at the ring block; 0 means no request. */
  readonly ringFocusRequest: number
  /** Closes the window or dialog, for a section that leads somewhere else. */
  readonly onClose: (() => void) | null
}

export const SettingsPanelContext = createContext<SettingsPanelValue>({
  title: null,
  headerActions: null,
  ringFocusRequest: 0,
  onClose: null,
})

export function useSettingsPanel(): SettingsPanelValue {
  return useContext(SettingsPanelContext)
}

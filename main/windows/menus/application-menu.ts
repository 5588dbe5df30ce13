import type { MenuItemConstructorOptions } from 'electron'
import type { AppMenuLabels } from '#shared/ipc/tray'

export const DEFAULT_APP_MENU_LABELS: AppMenuLabels = {
  settings: 'Settings…',
  voiceInputResult: 'Voice Input Result',
  openVoiceInputChat: 'Open Voice Input Chat',
  diagnosticFeedback: 'Report an Issue…',
}

/** The items that follow what voice input shows. */
export const VOICE_INPUT_ITEM_IDS = { result: 'voice-input-result', chat: 'voice-input-open-chat' } as const

export interface ApplicationMenuOptions {
  readonly appName: string
  readonly labels: AppMenuLabels
  readonly allowDevTools: boolean
  readonly isFeedbackEnabled: boolean
  readonly available: Readonly<Record<keyof typeof VOICE_INPUT_ITEM_IDS, boolean>>
  onOpenSettings(): void
  onFocusVoiceInputResult(): void
  onOpenVoiceInputChat(): void
  onOpenDiagnosticFeedback(): void
}

type Item = MenuItemConstructorOptions

const separator: Item = { type: 'separator' }

/** The standard items, which Electron names in English. */
const standard = (...roles: NonNullable<Item['role']>[]): Item[] => roles.map((role) => ({ role }))

export function buildApplicationMenuTemplate(options: ApplicationMenuOptions): Item[] {
  const { labels, available } = options
  const settings: Item = { label: labels.settings, accelerator: 'Command+,', click: () => options.onOpenSettings() }
  const voiceInput: Item[] = [
    {
      id: VOICE_INPUT_ITEM_IDS.result,
      label: labels.voiceInputResult,
      enabled: available.result,
      click: () => options.onFocusVoiceInputResult(),
    },
    {
      id: VOICE_INPUT_ITEM_IDS.chat,
      label: labels.openVoiceInputChat,
      enabled: available.chat,
      click: () => options.onOpenVoiceInputChat(),
    },
  ]
  const feedback: Item = {
    id: 'diagnostic-feedback',
    label: labels.diagnosticFeedback,
    click: () => options.onOpenDiagnosticFeedback(),
  }

  return [
    {
      label: options.appName,
      submenu: [
        ...standard('about'),
        separator,
        settings,
        separator,
        ...standard('services'),
        separator,
        ...standard('hide', 'hideOthers', 'unhide'),
        separator,
        ...standard('quit'),
      ],
    },
    { label: 'File', submenu: standard('close') },
    {
      label: 'Edit',
      submenu: [
        ...standard('undo', 'redo'),
        separator,
        ...standard('cut', 'copy', 'paste', 'pasteAndMatchStyle', 'selectAll'),
      ],
    },
    {
      label: 'View',
      submenu: [
        ...standard('reload', 'forceReload'),
        ...(options.allowDevTools ? standard('toggleDevTools') : []),
        separator,
        ...standard('resetZoom', 'zoomIn', 'zoomOut'),
        separator,
        ...standard('togglefullscreen'),
      ],
    },
    {
      label: 'Window',
      submenu: [...standard('minimize', 'zoom'), separator, ...standard('front'), separator, ...voiceInput],
    },
    { role: 'help', submenu: options.isFeedbackEnabled ? [feedback] : [] },
  ]
}

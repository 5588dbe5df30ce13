import type { MenuItemConstructorOptions } from 'electron'
import type { AppLocale } from '#shared/identity/app-locale'
import type { AppMenuLabels } from '#shared/ipc/tray'
import { MENU_TEXTS, type StandardItem } from './menu-texts'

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
  readonly locale: AppLocale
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

export function buildApplicationMenuTemplate(options: ApplicationMenuOptions): Item[] {
  const { appName, labels, available } = options
  const texts = MENU_TEXTS[options.locale]
  const standard = (...roles: StandardItem[]): Item[] =>
    roles.map((role) => ({ role, label: texts[role].replace('{app}', appName) }))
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
      label: appName,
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
    { label: texts.file, submenu: standard('close') },
    {
      label: texts.edit,
      submenu: [
        ...standard('undo', 'redo'),
        separator,
        ...standard('cut', 'copy', 'paste', 'pasteAndMatchStyle', 'selectAll'),
      ],
    },
    {
      label: texts.view,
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
      label: texts.window,
      submenu: [...standard('minimize', 'zoom'), separator, ...standard('front'), separator, ...voiceInput],
    },
    { role: 'help', label: texts.help, submenu: options.isFeedbackEnabled ? [feedback] : [] },
  ]
}

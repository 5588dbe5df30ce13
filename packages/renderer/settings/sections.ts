import { type ComponentType, createElement, lazy } from 'react'
import type { ErrorBoundaryProps } from '#renderer/foundation/errors/error-boundary'
import type { PlatformEnv } from '#renderer/foundation/platform/platform'
import { isInternalBuild, isMacDesktop } from '#renderer/foundation/platform/platform-env'
import type { Glyph } from '#renderer/icons/glyph'
import * as icons from '#renderer/icons/interface-icons'
import type { SettingsSectionId } from '#renderer/shell/settings-parts/section-ids'

/** Sections of one group stand together in the list. */
export const SETTINGS_GROUPS = ['person', 'application', 'services'] as const

export interface SettingsSection {
  readonly id: SettingsSectionId
  readonly group: (typeof SETTINGS_GROUPS)[number]
  readonly icon: Glyph
  readonly Body: SectionBody
  /** Shown beside the title. */
  readonly stage?: 'Alpha' | 'Beta'
  /** Absent for a section that is shown everywhere. */
  isShown?(env: PlatformEnv): boolean
}

type SectionBody = ComponentType & Required<Pick<ErrorBoundaryProps, 'loadAgain'>>

function body<Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name): SectionBody {
  const read = async () => ({ default: (await load())[name] })
  let Loaded = lazy<ComponentType>(read)
  async function loadAgain(): Promise<boolean> {
    const loaded = await read().catch(() => null)
    // React never asks again for what it once failed to get.
    if (loaded !== null) Loaded = lazy(async () => loaded)
    return loaded !== null
  }
  return Object.assign(() => createElement(Loaded), { loadAgain })
}

/** In the order of the list. Each section's code belongs to its feature and loads when it is first shown. */
export const SETTINGS_SECTIONS: readonly [SettingsSection, ...SettingsSection[]] = [
  {
    id: 'account',
    group: 'person',
    icon: icons.InterfaceIconAccount,
    Body: body(() => import('./account/account-section'), 'AccountSection'),
  },
  {
    id: 'usage',
    group: 'person',
    icon: icons.InterfaceIconUsage,
    Body: body(() => import('./usage/usage-section'), 'UsageSection'),
  },
  {
    id: 'profile',
    group: 'person',
    icon: icons.InterfaceIconPencil,
    Body: body(() => import('./account/profile-section'), 'ProfileSection'),
  },
  {
    id: 'contacts',
    group: 'person',
    icon: icons.InterfaceIconContacts,
    Body: body(() => import('./contacts/contacts-section'), 'ContactsSection'),
  },
  {
    id: 'memory',
    group: 'person',
    icon: icons.InterfaceIconMemory,
    Body: body(() => import('./memory/memory-section'), 'MemorySection'),
  },
  {
    id: 'appearance',
    group: 'application',
    icon: icons.InterfaceIconAppearance,
    Body: body(() => import('./appearance/appearance-section'), 'AppearanceSection'),
  },
  {
    id: 'notifications',
    group: 'application',
    icon: icons.InterfaceIconNotifications,
    Body: body(() => import('./notifications/notifications-section'), 'NotificationsSection'),
  },
  {
    id: 'voice-keyboard',
    group: 'application',
    icon: icons.InterfaceIconKeyboard,
    stage: 'Alpha',
    Body: body(() => import('#renderer/voice-input/settings/voice-keyboard-section'), 'VoiceKeyboardSection'),
    isShown: isMacDesktop,
  },
  {
    id: 'voice-vocabulary',
    group: 'application',
    icon: icons.InterfaceIconVocabulary,
    Body: body(() => import('#renderer/voice-input/settings/vocabulary/vocabulary-section'), 'VocabularySection'),
  },
  {
    id: 'recording',
    group: 'application',
    icon: icons.InterfaceIconMicrophone,
    Body: body(() => import('#renderer/recording/recovery/recording-recovery-section'), 'RecordingRecoverySection'),
  },
  {
    id: 'permission',
    group: 'application',
    icon: icons.InterfaceIconShield,
    Body: body(() => import('#renderer/permission/permission-settings-rows'), 'PermissionSettingsRows'),
    isShown: isMacDesktop,
  },
  {
    id: 'channel',
    group: 'services',
    icon: icons.InterfaceIconChatBubble,
    Body: body(() => import('./channels/channel-section'), 'ChannelSection'),
  },
  {
    id: 'mcp',
    group: 'services',
    icon: icons.InterfaceIconPlug,
    Body: body(() => import('./mcp/mcp-section'), 'McpSection'),
  },
  {
    id: 'dev',
    group: 'services',
    icon: icons.InterfaceIconSettings,
    Body: body(() => import('./dev-section'), 'DevSection'),
    isShown: isInternalBuild,
  },
  {
    id: 'help-about',
    group: 'services',
    icon: icons.InterfaceIconHelp,
    Body: body(() => import('./help-about/help-about-section'), 'HelpAboutSection'),
  },
]

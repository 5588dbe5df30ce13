/*
 * Connects the language, theme and experiment stores to Electron, to files in the user-data folder
 * and to the pages. It works in two stages: the first builds the stores and returns them, and the
 * second takes that result together with the resolved backend and the windows, and registers the
 * language and backend requests. Language and experiment changes flow from a request into a store,
 * whose subscribers then broadcast the new snapshot.
 */
import path from 'node:path'
import { app, nativeTheme, session } from 'electron'
import type { ClientMeta } from '#main/backend-client/client-meta'
import type { Core } from '#main/lib/core'
import type { Windows } from '#main/windows/wire-windows'
import type { AppLocaleSnapshot } from '#shared/identity/app-locale'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { platformChannels } from '#shared/ipc/channels'
import { readPersistedTheme, writePersistedTheme } from './app-theme'
import { type ResolvedBackendCell, toBackendCellSnapshot, writeBackendOverride } from './backend-cell'
import { planBackendSwitch } from './backend-switch'
import { type AppLocaleStore, createAppLocale, readPersistedLocale, writePersistedLocale } from './choose-locale'
import { createLabsFeaturesStore, type LabsFeaturesStore, resolveLabsFeaturesDefault } from './labs-features'
import { registerPreferencesIpcHandlers } from './preferences-ipc'
import { writeSystemLanguage } from './system-language'

/**
 * Made by the first stage and passed into the second. The theme is missing here because its
 * handler needs nothing from later code.
 */
export interface Preferences {
  readonly locale: AppLocaleStore
  readonly labsFeatures: LabsFeaturesStore
  getClientMeta(): ClientMeta
}

/** What a backend switch clears. Unpublished recordings in the pages' file system are kept. */
const PAGE_STORAGES = ['cookies', 'indexdb', 'localstorage', 'shadercache', 'serviceworkers', 'cachestorage'] as const

/**
 * Runs at the start and after each language change, so the application name and the about panel
 * stay in step with the language.
 */
function applyDisplayName({ displayName }: AppLocaleSnapshot): void {
  app.setName(displayName)
  app.setAboutPanelOptions({ applicationName: displayName, applicationVersion: releaseMetadata.version })
}

/**
 * The store knows neither paths nor Electron; both are supplied here as callbacks.
 */
function wireLocale({ platform, userData, log, broadcast }: Core): AppLocaleStore {
  const file = path.join(userData, 'app-locale.json')
  const locale = createAppLocale({
    flavorDisplayName: desktopIdentity.displayName,
    log,
    readPersisted: () => readPersistedLocale(file),
    writePersisted: (value) => writePersistedLocale(file, value, log),
    readSystemLocale: () => app.getLocale(),
    writeSystemLanguageOverride: (value) => writeSystemLanguage(platform, value, log),
  })
  // Subscribing doesn't replay the current state, so the starting name has to be applied by hand.
  applyDisplayName(locale.getSnapshot())
  locale.subscribe(applyDisplayName)
  locale.subscribe((snapshot) => broadcast(platformChannels.locale.changed, snapshot))
  return locale
}

function wireTheme({ userData, log, ipc }: Core): void {
  const file = path.join(userData, 'app-theme.json')
  // Without a valid stored theme, 'system' makes Electron follow the appearance set in the
  // operating system.
  nativeTheme.themeSource = readPersistedTheme(file) ?? 'system'
  ipc.createIpcHandler(platformChannels.theme.set, (theme) => {
    // Applied before it is stored. As a failed write is logged and not thrown, the theme still
    // holds for this run.
    nativeTheme.themeSource = theme
    writePersistedTheme(file, theme, log)
  })
}

function wireLabsFeatures({ platform, userData, log, ipc, broadcast }: Core): LabsFeaturesStore {
  const labsFeatures = createLabsFeaturesStore({
    argv: process.argv,
    directory: userData,
    defaultEnabled: resolveLabsFeaturesDefault(desktopIdentity.releaseVisibility, !platform.isPackaged),
    log: (message, detail) => log.info('labs-features', message, detail),
  })
  // Goes through the store's subscription and not the set handler, so a switch made by
  // main-process code reaches the pages as well.
  labsFeatures.subscribe((snapshot) => broadcast(platformChannels.labsFeatures.changed, snapshot))
  ipc.createSyncIpcHandler(platformChannels.labsFeatures.getSync, labsFeatures.getSnapshot)
  ipc.createIpcHandler(platformChannels.labsFeatures.set, labsFeatures.set)
  return labsFeatures
}

/** Language, theme and labs switches. */
export function wirePreferences(core: Core): Preferences {
  const locale = wireLocale(core)
  wireTheme(core)
  return {
    locale,
    labsFeatures: wireLabsFeatures(core),
    // The locale is read at each call, so metadata requested after a language change carries the
    // new language.
    getClientMeta: () => ({
      appLocale: locale.getSnapshot().locale,
      appVersion: releaseMetadata.version,
      osVersion: `macOS ${core.platform.osVersion}`,
    }),
  }
}

export interface PreferenceChangesOptions {
  readonly preferences: Preferences
  /**
   * The full resolved cell is needed for its switchable flag; the pages get the reduced snapshot
   * instead.
   */
  readonly backendCell: ResolvedBackendCell
  readonly windows: Windows
  clearAuthToken(): Promise<void>
}

/** Changing the language or the backend. The latter replaces every page, so this comes after the windows. */
export function wirePreferenceChanges(core: Core, options: PreferenceChangesOptions): void {
  const { preferences, backendCell, clearAuthToken } = options
  registerPreferencesIpcHandlers({
    ipc: core.ipc,
    locale: preferences.locale,
    backendCell: toBackendCellSnapshot(backendCell),
    contentWindows: options.windows.manager.contentWindows,
    // Planning throws at once for an unknown cell or a build that can't switch, before anything is
    // cleared. The function it returns does the clearing, the write and the relaunch.
    planBackendSwitch: (cellId) =>
      planBackendSwitch(cellId, backendCell.switchable, {
        // The spread copies the read-only tuple into the mutable array that Electron's type asks
        // for.
        clearStorageData: () => session.defaultSession.clearStorageData({ storages: [...PAGE_STORAGES] }),
        clearAuthToken,
        // The override is written after the clearing and before the relaunch: if clearing fails,
        // no new cell is stored, and the next process finds the choice when it starts.
        writeOverride: (id) => writeBackendOverride(path.join(core.userData, 'backend-override.json'), id),
        relaunch: core.relaunchPrepared,
      }),
  })
}

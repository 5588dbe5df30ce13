import { type ChannelKind, type ChannelNames, nameChannels } from './channel-kinds'
import { desktopDiagnosticsKinds } from './diagnostics-channels'
import { recordingVaultKinds, recordingVaultMediaKinds, recordingVaultPortsKinds } from './recording-vault-channels'

/** Brings all that a page reads while it starts, by channel: the page blocks once instead of for each of them. */
export const START_READS_CHANNEL = 'platform:start-reads'

/** Every channel between pages and core, by group and operation, with its kind. Nobody else spells a channel name. */
export const channelKinds = {
  recordingVault: { ...recordingVaultKinds, ...recordingVaultMediaKinds },
  recordingVaultPorts: recordingVaultPortsKinds,
  diagnostics: desktopDiagnosticsKinds,
  recordingDock: {
    update: 'request',
    getState: 'request',
    command: 'request',
    stateChanged: 'push',
    ownerCommand: 'push',
  },
  imageImport: { capture: 'request', cancel: 'request' },
  audioImport: { prepare: 'request', upload: 'request', cancel: 'request', release: 'request', progress: 'push' },
  auth: { get: 'request', set: 'request', syncClientId: 'request', setActiveUser: 'request', clear: 'request' },
  contentWindows: {
    getSync: 'sync',
    open: 'request',
    navigate: 'request',
    ready: 'request',
    reply: 'request',
    notifyChange: 'request',
    received: 'message',
    inputRegions: 'message',
    resolveInput: 'message',
    changed: 'push',
    request: 'push',
    contentChanged: 'push',
    inputOpen: 'push',
  },
  windows: { open: 'request', close: 'request', focus: 'request', navigate: 'request', list: 'request' },
  updater: { getState: 'request', check: 'request', install: 'request', state: 'push' },
  system: { openExternal: 'request', suspended: 'push', resumed: 'push', historyGesture: 'push' },
  downloads: { openDocument: 'request', save: 'request', reveal: 'request', progress: 'push' },
  uploads: { setPending: 'request' },
  tray: { setLabels: 'request', navigate: 'push' },
  notification: { show: 'request', getWindowStateSync: 'sync', windowStateChanged: 'push', navigate: 'push' },
  deepLink: { navigate: 'push', navigateResult: 'message' },
  oauthLoopback: { begin: 'request', cancel: 'request' },
  locale: { getSync: 'sync', set: 'request', changed: 'push' },
  backendEnv: { getSync: 'sync', switch: 'request' },
  glass: { getMaterialSync: 'sync' },
  labsFeatures: { getSync: 'sync', set: 'request', changed: 'push' },
  theme: { set: 'request' },
  recordingCapture: {
    readCaptureTime: 'request',
    getAudioInputDeviceMetadata: 'request',
    isLaptopLidClosed: 'request',
    probeAvailability: 'request',
    start: 'request',
    stop: 'request',
    relaunch: 'request',
    reportActive: 'request',
    setPreventSleep: 'request',
    frame: 'push',
    failure: 'push',
    watchdog: 'push',
    flush: 'push',
  },
  permission: { getSnapshot: 'request', grant: 'request', recheck: 'request', openPane: 'request', changed: 'push' },
  permissionAccess: { open: 'request', finish: 'request', dismiss: 'request', exit: 'push' },
  spokenText: {
    mark: 'push',
    insert: 'push',
    ask: 'push',
    end: 'push',
    select: 'push',
    replace: 'push',
    release: 'push',
    answer: 'request',
    selected: 'request',
  },
  voiceInput: {
    command: 'request',
    getDiagnostics: 'request',
    copyResult: 'request',
    getSettings: 'request',
    updateSettings: 'request',
    captureActivationShortcut: 'request',
    cancelActivationShortcutCapture: 'request',
    startShortcutProbe: 'request',
    stopShortcutProbe: 'request',
    getHistory: 'request',
    getHistoryAudio: 'request',
    retryHistoryEntry: 'request',
    deleteHistory: 'request',
    clearHistory: 'request',
    getRingSnapshot: 'request',
    executeRingCommand: 'request',
    snapshot: 'push',
    settingsChanged: 'push',
    ringSnapshot: 'push',
    shortcutCaptureEvent: 'push',
    shortcutProbeEvent: 'push',
  },
} as const satisfies Record<string, Record<string, ChannelKind>>

export type ChannelGroup = keyof typeof channelKinds

type PlatformChannels = { readonly [Group in ChannelGroup]: ChannelNames<Group, (typeof channelKinds)[Group]> }

export const platformChannels = Object.fromEntries(
  Object.entries(channelKinds).map(([group, kinds]) => [group, nameChannels(group, kinds)]),
) as PlatformChannels

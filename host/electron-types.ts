// Never runs: compiling it shows where a member's type differs from Electron's.
import type { EventEmitter } from 'node:events'
import type * as electron from 'electron'
import type * as ours from './electron'

/** The members that both have, except emitter methods and members that return other objects of ours. */
type Shared<Real, Ours, Except = never> = Pick<Real, Exclude<keyof Real & keyof Ours, keyof EventEmitter | Except>>

/** The parameters of the application's callbacks are not type-checked. */
type Callbacks = 'handle' | 'setPermissionCheckHandler' | 'setPermissionRequestHandler'

type OurWindow = InstanceType<typeof ours.BrowserWindow>

declare const all: typeof ours & { window: OurWindow; contents: OurWindow['webContents'] }

all.app satisfies Shared<electron.App, typeof ours.app, 'commandLine' | 'dock'>
all.window satisfies Shared<electron.BrowserWindow, OurWindow, 'webContents'>
all.contents satisfies Shared<electron.WebContents, OurWindow['webContents'], 'session' | 'mainFrame'>
all.session.defaultSession satisfies Shared<
  electron.Session,
  typeof ours.session.defaultSession,
  'protocol' | 'webRequest' | Callbacks
>
all.ipcMain satisfies Shared<electron.IpcMain, typeof ours.ipcMain, Callbacks>
all.protocol satisfies Shared<electron.Protocol, typeof ours.protocol>
all.dialog satisfies Shared<electron.Dialog, typeof ours.dialog>
all.screen satisfies Shared<electron.Screen, typeof ours.screen>
all.shell satisfies Shared<electron.Shell, typeof ours.shell>
all.net satisfies Shared<electron.Net, typeof ours.net>
all.nativeTheme satisfies Shared<electron.NativeTheme, typeof ours.nativeTheme>
all.safeStorage satisfies Shared<electron.SafeStorage, typeof ours.safeStorage>
all.systemPreferences satisfies Shared<electron.SystemPreferences, typeof ours.systemPreferences>
all.powerMonitor satisfies Shared<electron.PowerMonitor, typeof ours.powerMonitor>
all.powerSaveBlocker satisfies Shared<electron.PowerSaveBlocker, typeof ours.powerSaveBlocker>
all.autoUpdater satisfies Shared<electron.AutoUpdater, typeof ours.autoUpdater>

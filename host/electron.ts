import electronPackage from 'electron/package.json'
import { app } from './app'
import { autoUpdater } from './auto-updater'
import { serveControl } from './control'
import { dialog } from './dialog'
import { HostObject } from './host-object'
import { ipcMain } from './ipc-main'
import { Menu, MenuItem } from './menu'
import { MessageChannelMain } from './message-port'
import { nativeTheme } from './native-theme'
import { net } from './net'
import { Notification } from './notification'
import { powerMonitor, powerSaveBlocker } from './power'
import { protocol } from './protocol'
import { followPredecessor } from './relaunch'
import { safeStorage } from './safe-storage'
import { screen } from './screen'
import { session } from './session'
import { shell } from './shell'
import { systemPreferences } from './system-preferences'
import { Tray } from './tray'
import { utilityProcess } from './utility-process'
import { BrowserWindow } from './window'

Object.assign(process.versions, { electron: electronPackage.version })
Object.assign(process, { type: 'browser', defaultApp: !app.isPackaged, resourcesPath: `${app.getAppPath()}/resources` })
followPredecessor()
app.once('will-finish-launching', () => {
  if (process.env.HOST_CONTROL) serveControl(process.env.HOST_CONTROL)
})

// Electron has these too. Whoever uses them learns by name what is missing here.
class Clipboard extends HostObject {}
class DesktopCapturer extends HostObject {}
class GlobalShortcut extends HostObject {}
class CrashReporter extends HostObject {}
class NativeImage extends HostObject {}
const clipboard = new Clipboard()
const desktopCapturer = new DesktopCapturer()
const globalShortcut = new GlobalShortcut()
const crashReporter = new CrashReporter()
const nativeImage = new NativeImage()

export {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  crashReporter,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  MenuItem,
  MessageChannelMain,
  Notification,
  nativeImage,
  nativeTheme,
  net,
  powerMonitor,
  powerSaveBlocker,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  Tray,
  utilityProcess,
}

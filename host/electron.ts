import electronPackage from 'electron/package.json'
import { app } from './app/app'
import { autoUpdater } from './app/auto-updater'
import { followPredecessor } from './app/relaunch'
import { serveControl } from './control/control'
import { dialog } from './desktop/dialog'
import { Menu, MenuItem } from './desktop/menu'
import { installMenuBar } from './desktop/menu-bar'
import { nativeImage } from './desktop/native-image'
import { nativeTheme } from './desktop/native-theme'
import { Notification } from './desktop/notification'
import { powerMonitor, powerSaveBlocker } from './desktop/power'
import { safeStorage } from './desktop/safe-storage'
import { shell } from './desktop/shell'
import { systemPreferences } from './desktop/system-preferences'
import { Tray } from './desktop/tray'
import { HostObject } from './host-object'
import { ipcMain } from './ipc/ipc-main'
import { MessageChannelMain } from './ipc/message-port'
import { utilityProcess } from './ipc/utility-process'
import { net } from './network/net'
import { protocol } from './network/protocol'
import { session } from './network/session'
import { screen } from './windows/screen'
import { BrowserWindow } from './windows/window'

Object.assign(process.versions, { electron: electronPackage.version })
Object.assign(process, { type: 'browser', defaultApp: !app.isPackaged, resourcesPath: `${app.getAppPath()}/resources` })
followPredecessor()
installMenuBar()
app.once('will-finish-launching', () => {
  if (process.env.HOST_CONTROL) serveControl(process.env.HOST_CONTROL)
})

// Not implemented: using a member of these throws with its name.
class Clipboard extends HostObject {}
class DesktopCapturer extends HostObject {}
class GlobalShortcut extends HostObject {}
class CrashReporter extends HostObject {}
const clipboard = new Clipboard()
const desktopCapturer = new DesktopCapturer()
const globalShortcut = new GlobalShortcut()
const crashReporter = new CrashReporter()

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
